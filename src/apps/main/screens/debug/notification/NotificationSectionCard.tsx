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
import { buildNotification, INITIAL_DRAFT, type NotificationDraft } from "./buildNotification";

const NOTIFICATION_TYPES = ["info", "warning", "success", "error"];
const DURATION_OPTIONS_MS = [5000, 4000, 3000, 2000, 1000, 500, undefined];
const TEXT_DIALOG_TITLES = {
  title: "Set display title",
  buttonText: "Set CTA button text",
  buttonUrl: "Set CTA button url",
};

type TextFieldName = keyof typeof TEXT_DIALOG_TITLES;
type FlagFieldName = "closable" | "closeOnAction" | "hasButton";

/** Lets the user compose a test notification and display it in the keyboard of this device. */
export function NotificationSectionCard() {
  const [draft, setDraft] = useState(INITIAL_DRAFT);
  const [isOpen, setIsOpen] = useState(false);
  const [editedField, setEditedField] = useState<TextFieldName | null>(null);
  const updateDraft = (changes: Partial<NotificationDraft>) => setDraft({ ...draft, ...changes });
  const copyNotification = () =>
    copyText(JSON.stringify(buildNotification(draft), null, 2), "test-important-notification-copy");
  const previewNotification = () => {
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
        accessibilityLabel="important notification"
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        className="gap-3 px-4 py-5"
      >
        <Text className="font-bold text-lg text-typography-main">important notification</Text>
        {/* Opens the keyboard, which displays the preview. */}
        <AutoFocusInput className="h-11 shrink-0 rounded-xl border border-outline-main px-3 focus:border-typography-main" />
        <ScrollView
          className="shrink grow-0"
          style={{ maxHeight: 200 }}
          keyboardShouldPersistTaps="always"
        >
          <SectionCard items={createDraftItems(draft, updateDraft, setEditedField)} />
        </ScrollView>
        <View className="flex-row justify-between gap-1">
          <Button size="sm" variant="outline" onPress={() => setIsOpen(false)}>
            <ButtonText>Cancel</ButtonText>
          </Button>
          <Button size="sm" variant="outline" onPress={() => fireAndForget(copyNotification())}>
            <ButtonText>Copy</ButtonText>
          </Button>
          <Button size="sm" onPress={() => fireAndForget(previewNotification())}>
            <ButtonText>Preview</ButtonText>
          </Button>
        </View>
      </DialogWindow>
      <DebugEditDialog
        title={editedField ? TEXT_DIALOG_TITLES[editedField] : ""}
        allowEmpty
        isOpen={editedField !== null}
        defaultContent={editedField ? draft[editedField] : ""}
        onClose={() => setEditedField(null)}
        onConfirm={(text) => {
          if (editedField) updateDraft({ [editedField]: text });
          return true;
        }}
      />
    </>
  );
}

function createDraftItems(
  draft: NotificationDraft,
  updateDraft: (changes: Partial<NotificationDraft>) => void,
  onEditText: (fieldName: TextFieldName) => void,
) {
  const createSwitchItem = (title: string, fieldName: FlagFieldName, description?: string) => ({
    title,
    description,
    extra: (
      <CustomSwitch
        aria-label={title}
        value={draft[fieldName]}
        onValueChange={(value) => updateDraft({ [fieldName]: value })}
      />
    ),
  });
  const createTextItem = (title: string, fieldName: TextFieldName, description?: string) => ({
    title,
    description,
    extra: draft[fieldName],
    onPress: () => onEditText(fieldName),
  });
  const showFieldOptions = <Name extends "type" | "icon" | "duration">(
    title: string,
    fieldName: Name,
    options: [text: string, value: NotificationDraft[Name]][],
  ) =>
    GlobalActionSheet.showOptions({
      title,
      options: options.map(([text, value]) => ({
        text,
        checked: draft[fieldName] === value,
        onPress: () => updateDraft({ [fieldName]: value }),
      })),
    });
  return [
    {
      title: "Type",
      description: "Notification type",
      extra: draft.type,
      onPress: () =>
        showFieldOptions(
          "Select notification type",
          "type",
          NOTIFICATION_TYPES.map((type) => [type, type]),
        ),
    },
    createTextItem("Display title", "title", "Alert title text"),
    {
      title: "Display icon",
      description: "Icon displayed with alert",
      extra: draft.icon,
      onPress: () =>
        showFieldOptions("Select display icon", "icon", [
          ["confetti", "confetti"],
          ["none", ""],
        ]),
    },
    createSwitchItem("Closable", "closable", "Show close button"),
    createSwitchItem("Close on action", "closeOnAction", "Close alert after click button"),
    {
      title: "Duration",
      description: "Auto close after duration",
      extra: draft.duration && `${draft.duration}ms`,
      onPress: () =>
        showFieldOptions(
          "Set duration",
          "duration",
          DURATION_OPTIONS_MS.map((duration) => [duration ? `${duration}ms` : "none", duration]),
        ),
    },
    createSwitchItem("Show CTA button", "hasButton"),
    ...(draft.hasButton
      ? [
          createTextItem("CTA button text", "buttonText"),
          createTextItem("CTA button URL", "buttonUrl"),
        ]
      : []),
  ];
}
