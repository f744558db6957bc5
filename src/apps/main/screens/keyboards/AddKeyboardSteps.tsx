import { type Ref, useImperativeHandle, useState } from "react";
import { Animated, View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { AutoShrinkText } from "../../../../ui/controls/AutoShrinkText";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { getMotionDuration } from "../../../../ui/motion";
import { lightColors } from "../../../../ui/theme/colors";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { SelectLanguageList } from "../languages/SelectLanguageList";
import type { InputMethodGroup } from "./groupInputMethods";
import { VariantList } from "./VariantList";

interface Props {
  groups: InputMethodGroup[];
  initialLocale: string | undefined;
  onAdd(method: InputMethod): void;
  onClose(): void;
  /** Ref to a function that goes back one step, or closes the sheet on the first step. */
  goBackRef: Ref<() => void>;
}

const HEADER_HEIGHT = 52;

/** Lets the user choose a language, and then an input method if the language has several. */
export function AddKeyboardSteps(props: Props) {
  const { groups, initialLocale, onAdd, onClose, goBackRef } = props;
  const { t } = useTranslation();
  const [selectedCode, setSelectedCode] = useState(initialLocale);
  const [selectedMethod, setSelectedMethod] = useState<InputMethod>();
  const [searchProgress] = useState(() => new Animated.Value(0));
  const group = groups.find((group) => group.code === selectedCode);

  const createSearchAnimation = (toValue: 0 | 1, durationMs: number) => () => {
    const duration = getMotionDuration(durationMs);
    // The native driver can't animate the height of the header.
    Animated.timing(searchProgress, { toValue, duration, useNativeDriver: false }).start();
  };
  const selectLanguage = ({ code, methods }: InputMethodGroup) => {
    const [onlyMethod] = methods;
    if (methods.length === 1 && onlyMethod) return onAdd(onlyMethod);
    // End the search animation manually, because the search field unmounts without a blur event.
    searchProgress.setValue(0);
    setSelectedMethod(undefined);
    setSelectedCode(code);
  };
  const goBack = () => (group && !initialLocale ? setSelectedCode(undefined) : onClose());
  useImperativeHandle(goBackRef, () => goBack);
  const height = searchProgress.interpolate({
    inputRange: [0, 1],
    outputRange: [HEADER_HEIGHT, 0],
  });
  const opacity = searchProgress.interpolate({ inputRange: [0, 1], outputRange: [1, 0] });
  return (
    <View className="shrink grow">
      <Animated.View
        style={{ height: group ? HEADER_HEIGHT : height, opacity: group ? 1 : opacity }}
      >
        <View className="h-11 flex-row items-center gap-2 px-4">
          <Touchable
            aria-label={t(group ? "survey__back" : "interface_language__search__cancel")}
            className="h-10 w-10 items-center justify-center rounded-full bg-soft"
            onPress={goBack}
          >
            {group ? (
              <AppIconSet.ChevronLeftIcon size={24} className="text-typography-secondary" />
            ) : (
              <AppIconSet.CloseIcon size={20} className="text-typography-secondary" />
            )}
          </Touchable>
          <AutoShrinkText
            role="heading"
            className="min-w-0 shrink grow text-center font-semibold text-md text-typography-primary"
          >
            {group
              ? t(`language__language_name__${group.code}`, { defaultValue: group.en_label })
              : t("keyboard_settings__add_new_keyboard")}
          </AutoShrinkText>
          <View className="h-10 w-10">
            {group && (
              <DoneButton
                isEnabled={selectedMethod !== undefined}
                onPress={() => selectedMethod && onAdd(selectedMethod)}
              />
            )}
          </View>
        </View>
      </Animated.View>
      {group ? (
        <VariantList group={group} selectedMethod={selectedMethod} onSelect={setSelectedMethod} />
      ) : (
        <SelectLanguageList
          data={groups}
          onChange={selectLanguage}
          searchProps={{
            onFocus: createSearchAnimation(1, 300),
            onBlur: createSearchAnimation(0, 200),
          }}
        />
      )}
    </View>
  );
}

function DoneButton({ isEnabled, onPress }: { isEnabled: boolean; onPress(): void }) {
  const { t } = useTranslation();
  return (
    <Touchable
      testID="add-variant"
      aria-label={t("keyboard_settings__add_new_keyboard")}
      disabled={!isEnabled}
      className={mergeClasses(
        "h-10 w-10 items-center justify-center rounded-full bg-primary-disable",
        isEnabled && "bg-primary-main",
      )}
      onPress={onPress}
    >
      <KeyboardIcon
        name="done"
        width={20}
        height={18}
        color={isEnabled ? lightColors.background.main : lightColors.typography.main}
        opacity={isEnabled ? 1 : 0.35}
      />
    </Touchable>
  );
}
