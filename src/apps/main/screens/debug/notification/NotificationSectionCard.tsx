import { useState } from "react";
import { ScrollView, View } from "react-native";
import { DeviceInfoModule } from "../../../../../foundation/native/DeviceInfoModule";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { importantNotificationActions } from "../../../../../services/voice/importantNotificationStore";
import { Button } from "../../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../../ui/controls/button/ButtonText";
import { CustomSwitch } from "../../../../../ui/controls/CustomSwitch";
import { SectionCard } from "../../../../../ui/controls/section/SectionCard";
import { Text } from "../../../../../ui/controls/Text";
import { AutoFocusInput } from "../../../../../ui/overlays/AutoFocusInput";
import { copyText } from "../../../../../ui/overlays/copyText";
import { DialogWindow } from "../../../../../ui/overlays/DialogWindow";
import { GlobalActionSheet } from "../../../../../ui/overlays/GlobalActionSheet";
import { DebugCard } from "../DebugCard";
import { DebugEditDialog } from "../DebugEditDialog";
import { buildNotification, FIRST_DRAFT, type NotificationDraft } from "./buildNotification";

const TYPES = ["info", "warning", "success", "error"];
const DURATIONS = [5000, 4000, 3000, 2000, 1000, 500, undefined];
const TEXTS = {
  title: "Set display title",
  buttonText: "Set CTA button text",
  buttonUrl: "Set CTA button url",
};

type TextName = keyof typeof TEXTS;
type FlagName = "closable" | "closeOnAction" | "hasButton";

/** A notice as the server would send it, for the keyboard on this phone. */
export function NotificationSectionCard() {
  const [draft, setDraft] = useState(FIRST_DRAFT);
  const [isOpen, setIsOpen] = useState(false);
  const [edited, setEdited] = useState<TextName | null>(null);
  const change = (part: Partial<NotificationDraft>) => setDraft({ ...draft, ...part });
  const copy = () =>
    copyText(JSON.stringify(buildNotification(draft), null, 2), "test-important-notification-copy");
  const preview = () => {
    const { appVersion: maxAppVersion } = DeviceInfoModule.getConstants();
    return importantNotificationActions.replaceImportantNotification(
      buildNotification(draft, { maxAppVersion }),
    );
  };
  return (
    <>
      <DebugCard
        title="Notification"
        items={[{ title: "Test important notification", onPress: () => setIsOpen(true) }]}
      />
      <DialogWindow
        name="important notification"
        isOpen={isOpen}
        close={() => setIsOpen(false)}
        className="gap-3 px-4 py-5"
      >
        <Text className="font-bold text-lg text-typography-main">important notification</Text>
        {/* Brings up the keyboard, which shows the preview. */}
        <AutoFocusInput className="h-11 shrink-0 rounded-xl border border-outline-main px-3 focus:border-typography-main" />
        <ScrollView
          className="shrink grow-0"
          style={{ maxHeight: 200 }}
          keyboardShouldPersistTaps="always"
        >
          <SectionCard items={rowsOf(draft, change, setEdited)} />
        </ScrollView>
        <View className="flex-row justify-between gap-1">
          <Button size="sm" variant="outline" onPress={() => setIsOpen(false)}>
            <ButtonText>Cancel</ButtonText>
          </Button>
          <Button size="sm" variant="outline" onPress={() => fireAndForget(copy())}>
            <ButtonText>Copy</ButtonText>
          </Button>
          <Button size="sm" onPress={() => fireAndForget(preview())}>
            <ButtonText>Preview</ButtonText>
          </Button>
        </View>
      </DialogWindow>
      <DebugEditDialog
        title={edited ? TEXTS[edited] : ""}
        allowEmpty
        isOpen={edited !== null}
        defaultContent={edited ? draft[edited] : ""}
        onClose={() => setEdited(null)}
        onConfirm={(text) => {
          if (edited) change({ [edited]: text });
          return true;
        }}
      />
    </>
  );
}

function rowsOf(
  draft: NotificationDraft,
  change: (part: Partial<NotificationDraft>) => void,
  edit: (name: TextName) => void,
) {
  const flag = (title: string, name: FlagName, description?: string) => ({
    title,
    description,
    extra: (
      <CustomSwitch
        aria-label={title}
        value={draft[name]}
        onValueChange={(value) => change({ [name]: value })}
      />
    ),
  });
  const text = (title: string, name: TextName, description?: string) => ({
    title,
    description,
    extra: draft[name],
    onPress: () => edit(name),
  });
  const choice = <Name extends "type" | "icon" | "duration">(
    title: string,
    name: Name,
    options: [text: string, value: NotificationDraft[Name]][],
  ) =>
    GlobalActionSheet.showOptions({
      title,
      options: options.map(([text, value]) => ({
        text,
        checked: draft[name] === value,
        onPress: () => change({ [name]: value }),
      })),
    });
  return [
    {
      title: "Type",
      description: "Notification type",
      extra: draft.type,
      onPress: () =>
        choice(
          "Select notification type",
          "type",
          TYPES.map((type) => [type, type]),
        ),
    },
    text("Display title", "title", "Alert title text"),
    {
      title: "Display icon",
      description: "Icon displayed with alert",
      extra: draft.icon,
      onPress: () =>
        choice("Select display icon", "icon", [
          ["confetti", "confetti"],
          ["none", ""],
        ]),
    },
    flag("Closable", "closable", "Show close button"),
    flag("Close on action", "closeOnAction", "Close alert after click button"),
    {
      title: "Duration",
      description: "Auto close after duration",
      extra: draft.duration && `${draft.duration}ms`,
      onPress: () =>
        choice(
          "Set duration",
          "duration",
          DURATIONS.map((each) => [each ? `${each}ms` : "none", each]),
        ),
    },
    flag("Show CTA button", "hasButton"),
    ...(draft.hasButton
      ? [text("CTA button text", "buttonText"), text("CTA button URL", "buttonUrl")]
      : []),
  ];
}
