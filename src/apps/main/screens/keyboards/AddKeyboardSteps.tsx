import { useState } from "react";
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
import type { InputMethodGroup } from "./inputMethodGroups";
import { VariantList } from "./VariantList";

interface Props {
  groups: InputMethodGroup[];
  locale: string | undefined;
  add(method: InputMethod): void;
  close(): void;
}

const HEADER = 52;

/** First the language; then, where there are several, the way to type it. */
export function AddKeyboardSteps({ groups, locale, add, close }: Props) {
  const { t } = useTranslation();
  const [code, setCode] = useState(locale);
  const [chosen, setChosen] = useState<InputMethod>();
  const [searching] = useState(() => new Animated.Value(0));
  const group = groups.find((group) => group.code === code);

  const search = (toValue: 0 | 1, durationMs: number) => () => {
    const duration = getMotionDuration(durationMs);
    // The list's height moves along, which the phone's own side cannot do.
    Animated.timing(searching, { toValue, duration, useNativeDriver: false }).start();
  };
  const choose = ({ code, methods }: InputMethodGroup) => {
    const [only] = methods;
    if (methods.length === 1 && only) return add(only);
    // Nobody searches any more, and the field leaves without a word.
    searching.setValue(0);
    setChosen(undefined);
    setCode(code);
  };
  const back = () => (locale ? close() : setCode(undefined));
  const height = searching.interpolate({ inputRange: [0, 1], outputRange: [HEADER, 0] });
  const opacity = searching.interpolate({ inputRange: [0, 1], outputRange: [1, 0] });
  return (
    <View className="shrink grow">
      <Animated.View style={{ height: group ? HEADER : height, opacity: group ? 1 : opacity }}>
        <View className="h-11 flex-row items-center gap-2 px-4">
          <Touchable
            aria-label={t(group ? "survey__back" : "interface_language__search__cancel")}
            className="h-10 w-10 items-center justify-center rounded-full bg-soft"
            onPress={group ? back : close}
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
              <DoneButton isEnabled={chosen !== undefined} onPress={() => chosen && add(chosen)} />
            )}
          </View>
        </View>
      </Animated.View>
      {group ? (
        <VariantList group={group} chosen={chosen} choose={setChosen} />
      ) : (
        <SelectLanguageList
          data={groups}
          onChange={choose}
          searchProps={{ onFocus: search(1, 300), onBlur: search(0, 200) }}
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
