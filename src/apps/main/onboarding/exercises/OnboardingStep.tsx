import { useIsFocused, useNavigation } from "@react-navigation/native";
import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from "react";
import { AppState, ScrollView, View } from "react-native";
import {
  IS_ANDROID,
  IS_LARGE_SCREEN,
  IS_NARROW_SCREEN,
  IS_SHORT_SCREEN,
  IS_SMALL_SCREEN,
} from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { TextInput, type TextInputInstance } from "../../../../ui/controls/TextInput";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { useOnboardingContext } from "../guide/OnboardingProvider";
import { KeyboardDictateIcon } from "./InlineKeyIcons";
import { Instruction } from "./Instruction";
import { RESULT_FADE_HEIGHT, useResultFontSize } from "./useResultFontSize";

export type SampleInputProps = ComponentProps<typeof TextInput>;

export interface OnboardingStepProps {
  appIcon?: ReactNode;
  appTitle?: string;
  descriptionIcon?: ReactNode;
  descriptionText?: ReactNode;
  /** The sample text that the user reads aloud. */
  templateText?: string;
  successText?: string;
  defaultValue?: string;
  /**
   * Renders the text field with the given props. Must always return the same component type.
   * Otherwise, React would remount the text field, and the field would lose the focus.
   */
  renderInput?(inputProps: SampleInputProps): ReactNode;
  isSuccess?: boolean;
  disableBack?: boolean;
  disableFinish?: boolean;
  backText?: string;
  finishText?: string;
  onReset?(): void;
  onBack?(): void;
  onFinish?(text: string): void;
  templateTextViewRef?: RefObject<View | null>;
  onTemplateTextViewLayout?(): void;
  contentClassName?: string;
  inputContainerClassName?: string;
}

export const STEP_ICON_SIZE = IS_LARGE_SCREEN ? 25 : 20;

/** Gap between the icon and the instruction, in points. */
const ICON_GAP = 12;

/**
 * Whether the screen is so small that fonts and gaps must shrink to keep the whole sample text
 * visible.
 */
const IS_COMPACT_SCREEN = IS_NARROW_SCREEN || IS_SHORT_SCREEN;

function getSampleTextSizeClass(): string {
  if (IS_COMPACT_SCREEN) return "text-[18px] leading-[20px]";
  if (IS_LARGE_SCREEN) return "text-[26px] leading-[30px]";
  return IS_SMALL_SCREEN ? "text-[20px] leading-[24px]" : "text-[22px] leading-[26px]";
}

const SAMPLE_TEXT_SIZE_CLASS = getSampleTextSizeClass();
/** Horizontal padding of the exercises. Equals the padding of `PermissionStepCtaButton`. */
export const STEP_PADDING_CLASS = IS_NARROW_SCREEN ? "px-4" : IS_LARGE_SCREEN ? "px-8" : "px-6";
/** Padding above and below the text in the text field. */
const TEXT_BOX_PADDING = IS_COMPACT_SCREEN ? 8 : IS_SMALL_SCREEN ? 12 : 16;
/**
 * Maximum number of lines in the text field once it contains the dictated text. The text field
 * scrolls if they don't all fit.
 */
const MAX_RESULT_LINES = IS_ANDROID ? 30 : undefined;

/**
 * Exercise with a sample text to read aloud, and a text field that looks like part of another app.
 */
export function OnboardingStep(props: OnboardingStepProps) {
  const { isSuccess = false, defaultValue = "", disableFinish = !isSuccess } = props;
  const { appTitle = "Gmail" } = props;
  const { renderInput = (inputProps) => <TextInput {...inputProps} /> } = props;
  const { t } = useTranslation();
  const [text, setText] = useState(defaultValue);
  const { hiddenInputRef, inputRef } = useRestoreInputFocus();
  const result = useResultFontSize(text, TEXT_BOX_PADDING);
  const resetOrGoBack = () => {
    if (!isSuccess) return props.onBack?.();
    setText(defaultValue);
    props.onReset?.();
  };
  return (
    <View className="flex-1">
      {isSuccess ? <SuccessMessage text={props.successText} /> : <SampleSection {...props} />}
      <View
        className={mergeClasses(
          STEP_PADDING_CLASS,
          // After a successful dictation, the text field fills the free space.
          isSuccess && "flex-1",
          props.inputContainerClassName,
        )}
      >
        <View
          className={mergeClasses(
            "flex-row items-center gap-2 rounded-t-2xl border border-outline-main bg-background-50 px-4",
            IS_SMALL_SCREEN ? "h-[40px]" : "h-[44px]",
          )}
        >
          {props.appIcon ?? <AppIconSet.GmailIcon size={STEP_ICON_SIZE} />}
          <Text className="font-semibold text-md text-typography-primary">{appTitle}</Text>
        </View>
        <View className="min-h-0 shrink grow overflow-hidden rounded-b-2xl border border-outline-main border-t-0">
          <TextInput
            ref={hiddenInputRef}
            className="absolute h-px w-full"
            tabIndex={-1}
            aria-hidden
          />
          {renderInput({
            ref: inputRef,
            "aria-label": appTitle,
            value: text,
            onChangeText: setText,
            multiline: true,
            autoFocus: true,
            contextMenuHidden: true,
            textAlignVertical: "top",
            numberOfLines: isSuccess ? MAX_RESULT_LINES : 1,
            className: mergeClasses(
              "min-h-0 shrink grow px-4 text-md text-typography-primary leading-xl",
              isSuccess && result.className,
            ),
            style: {
              paddingTop: TEXT_BOX_PADDING,
              // The text fades out at the bottom. The padding lets the user scroll the last line
              // above the fade.
              paddingBottom: isSuccess && result.isCut ? RESULT_FADE_HEIGHT : TEXT_BOX_PADDING,
            },
          })}
          {isSuccess && result.overlay}
        </View>
      </View>
      <View
        className={mergeClasses(
          "flex-row gap-3 pt-4 pb-6",
          IS_SMALL_SCREEN && "py-4",
          IS_COMPACT_SCREEN && "py-3",
          STEP_PADDING_CLASS,
        )}
      >
        <Button
          variant="outline"
          action="secondary"
          size="lg"
          className="max-w-[45%] rounded-full px-6"
          disabled={props.disableBack}
          onPress={resetOrGoBack}
        >
          <ButtonText numberOfLines={1} adjustsFontSizeToFit className="text-typography-primary">
            {props.backText ?? t("onboarding__step__back")}
          </ButtonText>
        </Button>
        <Button
          size="lg"
          className={mergeClasses(
            "flex-1 rounded-full",
            props.finishText && "px-3",
            disableFinish && "bg-background-100 opacity-100",
          )}
          disabled={disableFinish}
          onPress={() => props.onFinish?.(text)}
        >
          <ButtonText
            numberOfLines={props.finishText ? 2 : 1}
            adjustsFontSizeToFit
            className={mergeClasses(
              // `finishText` is a whole sentence, so the button needs a smaller font.
              props.finishText && "text-sm",
              disableFinish && "text-typography-disable",
            )}
          >
            {props.finishText ?? t("onboarding__step__continue")}
          </ButtonText>
        </Button>
      </View>
    </View>
  );
}

function SuccessMessage({ text }: { text?: string }) {
  const { t } = useTranslation();
  const { titleTextClass, headerContainerClass } = useOnboardingContext();
  return (
    <Text
      role="heading"
      className={mergeClasses(
        "p-6 font-bold text-2xl text-typography-primary leading-2xl",
        headerContainerClass,
        titleTextClass,
        // Reduce the padding on small screens, to leave enough space for the dictated text below.
        IS_SMALL_SCREEN && "py-4",
        IS_COMPACT_SCREEN && "py-2 text-xl leading-xl",
        STEP_PADDING_CLASS,
      )}
    >
      <Text className="text-typography-tertiary">{t("onboarding__step__success_prefix")}</Text>{" "}
      {text}
    </Text>
  );
}

function SampleSection(props: OnboardingStepProps) {
  const { templateText, descriptionText = <DefaultInstruction /> } = props;
  return (
    <View
      className={mergeClasses(
        "min-h-0 flex-1 gap-4 pt-6 pb-4",
        IS_COMPACT_SCREEN && "gap-2 pt-2 pb-2",
        STEP_PADDING_CLASS,
        props.contentClassName,
      )}
    >
      <View className="flex-row" style={{ gap: ICON_GAP }}>
        {props.descriptionIcon ?? (
          <AppIconSet.DictatedIcon size={STEP_ICON_SIZE} className="mt-0.5 text-accent-main" />
        )}
        <Text
          className={mergeClasses(
            "shrink text-md text-typography-primary leading-xl",
            IS_COMPACT_SCREEN && "text-sm leading-md",
            IS_LARGE_SCREEN && "text-xl leading-[30px]",
          )}
        >
          {descriptionText}
        </Text>
      </View>
      {templateText && (
        <ScrollView
          // The line height is so small that glyphs extend beyond it. Without the vertical padding,
          // the ScrollView would clip them.
          className="-my-1 min-h-0 grow-0"
          contentContainerClassName="py-1"
          bounces={false}
          overScrollMode="never"
          keyboardShouldPersistTaps="always"
          keyboardDismissMode="none"
        >
          <View
            ref={props.templateTextViewRef}
            className="border-outline-main border-s-2"
            // Align the sample text with the instruction above.
            style={{ paddingStart: STEP_ICON_SIZE + ICON_GAP - 2 }}
            onLayout={props.onTemplateTextViewLayout}
          >
            <Text
              className={mergeClasses(
                "font-semibold text-typography-primary italic",
                SAMPLE_TEXT_SIZE_CLASS,
              )}
            >
              {templateText}
            </Text>
          </View>
        </ScrollView>
      )}
    </View>
  );
}

function DefaultInstruction() {
  return (
    <Instruction
      textKey="onboarding__dictate_step__instruction"
      icon={<KeyboardDictateIcon />}
      readAloudTextKey="onboarding__step__default_description_part2"
    />
  );
}

/**
 * Delay before the text field gets the focus when the user returns from another screen. The field
 * can't get the focus while it is still covered by that screen.
 */
const INPUT_FOCUS_DELAY_MS = 300;

/**
 * Opens the keyboard when the user returns to the exercise, and closes it when the user leaves. To
 * do so, the hook focuses and blurs the text field.
 */
function useRestoreInputFocus() {
  const navigation = useNavigation();
  const hiddenInputRef = useRef<TextInputInstance>(null);
  const inputRef = useRef<TextInputInstance>(null);
  useEffect(() => {
    const blurInputs = () => {
      hiddenInputRef.current?.blur();
      inputRef.current?.blur();
    };
    const appStateSubscription = AppState.addEventListener("change", (state) => {
      if (state !== "active" || !navigation.isFocused()) return;
      // Focusing a text field that already has the focus doesn't open the keyboard, so focus a
      // hidden text field first.
      hiddenInputRef.current?.focus();
      inputRef.current?.focus();
    });
    const removeNavigationListener = navigation.addListener("beforeRemove", blurInputs);
    return () => {
      appStateSubscription.remove();
      removeNavigationListener();
      if (IS_ANDROID) blurInputs();
    };
  }, [navigation]);
  // Restore the focus when the user returns from another screen of the main app. The keyboard can
  // open such a screen, for example to let the user choose a language.
  const isPageFocused = useIsFocused();
  useEffect(() => {
    if (isPageFocused) return;
    // Focus the text field in the cleanup function, because it runs only when the user returns to
    // this screen. The effect itself also runs after the first render, when the field gets the
    // focus anyway.
    return () => void setTimeout(() => inputRef.current?.focus(), INPUT_FOCUS_DELAY_MS);
  }, [isPageFocused]);
  return { hiddenInputRef, inputRef };
}
