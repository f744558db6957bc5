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
import { FADE_HEIGHT, useResultSize } from "./useResultSize";

export type SampleInputProps = ComponentProps<typeof TextInput>;

export interface OnboardingStepProps {
  appIcon?: ReactNode;
  appTitle?: string;
  descriptionIcon?: ReactNode;
  descriptionText?: ReactNode;
  /** To be read aloud. */
  templateText?: string;
  successText?: string;
  defaultValue?: string;
  /** Draws the text box from what the frame gives it, always the same kind of box. */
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

/** Between the icon and the instruction. */
const ICON_GAP = 12;

/** Whoever reads aloud sees the whole text. */
const IS_COMPACT_SCREEN = IS_NARROW_SCREEN || IS_SHORT_SCREEN;

function getSampleTextSizeClass(): string {
  if (IS_COMPACT_SCREEN) return "text-[18px] leading-[20px]";
  if (IS_LARGE_SCREEN) return "text-[26px] leading-[30px]";
  return IS_SMALL_SCREEN ? "text-[20px] leading-[24px]" : "text-[22px] leading-[26px]";
}

const SAMPLE_TEXT_SIZE_CLASS = getSampleTextSizeClass();
/** Where everything begins and ends, as on the guides before. */
export const STEP_PADDING_CLASS = IS_NARROW_SCREEN ? "px-4" : IS_LARGE_SCREEN ? "px-8" : "px-6";
/** Above and below the text in the box. */
const BOX_PADDING = IS_COMPACT_SCREEN ? 8 : IS_SMALL_SCREEN ? 12 : 16;
/** Enough for whatever was said; the box scrolls in the room it has. */
const MAX_RESULT_LINES = IS_ANDROID ? 30 : undefined;

/** An exercise: a text to read aloud, and another app's text box in which it is to stand. */
export function OnboardingStep(props: OnboardingStepProps) {
  const { isSuccess = false, defaultValue = "", disableFinish = !isSuccess } = props;
  const { appTitle = "Gmail" } = props;
  const { renderInput = (inputProps) => <TextInput {...inputProps} /> } = props;
  const { t } = useTranslation();
  const [text, setText] = useState(defaultValue);
  const { hiddenInputRef, inputRef } = useRestoreInputFocus();
  const result = useResultSize(text, BOX_PADDING);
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
          // The whole result shows.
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
              paddingTop: BOX_PADDING,
              // The last line can be scrolled clear of the fade.
              paddingBottom: isSuccess && result.isCut ? FADE_HEIGHT : BOX_PADDING,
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
              // A whole sentence.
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
        // The result below needs the room.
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
          // Letters of tight lines stand out, and would be cut here.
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
            // The text begins where the instruction does.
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

/** Under another page no box can take the focus. */
const FOCUS_DELAY_MS = 300;

/** Who comes back to the exercise finds the keyboard at its text box; who leaves it, does not. */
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
      // A box that has the focus already would not bring the keyboard back.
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
  // The keyboard may have sent them to another page, to choose a language.
  const isPageFocused = useIsFocused();
  useEffect(() => {
    if (isPageFocused) return;
    // Once they are back, and not when they come first: they may have closed the keyboard by then.
    return () => void setTimeout(() => inputRef.current?.focus(), FOCUS_DELAY_MS);
  }, [isPageFocused]);
  return { hiddenInputRef, inputRef };
}
