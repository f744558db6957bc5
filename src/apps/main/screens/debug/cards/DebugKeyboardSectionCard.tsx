import { useEffect, useState } from "react";
import { type KeyboardTypeOptions, type ReturnKeyTypeOptions, ScrollView } from "react-native";
import { IS_IOS } from "../../../../../foundation/platformConstants";
import {
  appDebugSettingsActions,
  useAppDebugSettings,
} from "../../../../../foundation/state/appDebugSettings";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { CustomSwitch } from "../../../../../ui/controls/CustomSwitch";
import { Text } from "../../../../../ui/controls/Text";
import { TextInput } from "../../../../../ui/controls/TextInput";
import { AutoFocusInput } from "../../../../../ui/overlays/AutoFocusInput";
import { DialogWindow } from "../../../../../ui/overlays/DialogWindow";
import { DebugCard } from "../DebugCard";

const KEYBOARD_TYPES: KeyboardTypeOptions[] = [
  "default",
  "number-pad",
  "decimal-pad",
  "numeric",
  "email-address",
  "phone-pad",
  "url",
  ...(IS_IOS
    ? ([
        "ascii-capable",
        "numbers-and-punctuation",
        "name-phone-pad",
        "twitter",
        "web-search",
      ] as const)
    : (["visible-password"] as const)),
];

const RETURN_KEY_TYPES: ReturnKeyTypeOptions[] = IS_IOS
  ? [
      "default",
      "go",
      "google",
      "join",
      "next",
      "route",
      "search",
      "send",
      "yahoo",
      "done",
      "emergency-call",
    ]
  : ["done", "go", "next", "search", "send", "none", "previous"];

/** Text fields of each test, keyed by its title. */
const TEST_FIELDS = {
  "Keyboard type": KEYBOARD_TYPES.map((keyboardType) => ({ name: keyboardType, keyboardType })),
  "Keyboard return type": RETURN_KEY_TYPES.map((returnKeyType) => ({
    name: returnKeyType,
    returnKeyType,
  })),
};

export function DebugKeyboardSectionCard() {
  const settings = useAppDebugSettings();
  const [activeTest, setActiveTest] = useState<keyof typeof TEST_FIELDS | null>(null);
  const { syncAppDebugSettings, updateAppDebugSettings } = appDebugSettingsActions;
  useEffect(() => fireAndForget(syncAppDebugSettings()), []);
  const createSwitchItem = (title: string, settingName: keyof typeof settings) => ({
    title,
    extra: (
      <CustomSwitch
        aria-label={title}
        value={settings[settingName] === true}
        onValueChange={(value) => fireAndForget(updateAppDebugSettings({ [settingName]: value }))}
      />
    ),
  });
  return (
    <>
      <DebugCard
        title="Keyboard"
        items={[
          { title: "Keyboard type", onPress: () => setActiveTest("Keyboard type") },
          { title: "Keyboard return type", onPress: () => setActiveTest("Keyboard return type") },
          createSwitchItem("Show memory HUD", "showMemoryHUD"),
          createSwitchItem("Show candidate source colors", "showCandidateSourceIndicator"),
        ]}
      />
      <DialogWindow
        accessibilityLabel={activeTest ?? ""}
        isOpen={activeTest !== null}
        onClose={() => setActiveTest(null)}
      >
        <Text className="pb-4 font-bold text-lg text-typography-main">{activeTest}</Text>
        <ScrollView
          className="grow-0"
          style={{ maxHeight: 300 }}
          keyboardShouldPersistTaps="always"
        >
          {activeTest &&
            TEST_FIELDS[activeTest].map(({ name, ...inputProps }, index) => {
              const Input = index === 0 ? AutoFocusInput : TextInput;
              return (
                <Input
                  key={name}
                  placeholder={name}
                  className="mb-2 h-11 rounded-xl border border-outline-main px-3 text-md text-typography-main focus:border-typography-main"
                  {...inputProps}
                />
              );
            })}
        </ScrollView>
      </DialogWindow>
    </>
  );
}
