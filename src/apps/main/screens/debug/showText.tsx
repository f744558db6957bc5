import { ScrollView } from "react-native";
import { ClipboardModule } from "../../../../foundation/native/ClipboardModule";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { t } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";

/** A long text in a sheet. */
export const showText = (text: string, footer?: React.ReactNode): void =>
  GlobalActionSheet.show({
    render: () => (
      <>
        {footer}
        <ScrollView style={{ height: 500 }}>
          <Text selectable className="font-mono text-typography-main text-xs">
            {text}
          </Text>
        </ScrollView>
      </>
    ),
  });

export const showTextToCopy = (text: string): void =>
  showText(
    text,
    <Button className="mb-3 self-start" onPress={() => runBeside(copyText(text, "debug-copy"))}>
      <ButtonText>Copy</ButtonText>
    </Button>,
  );

/** However often somebody presses, one message tells of it. */
export async function copyText(text: string, toastId: string): Promise<void> {
  await ClipboardModule?.setText(text);
  if (!GlobalToast.isActive(toastId)) {
    GlobalToast.success(t("history__copy__success"), { id: toastId });
  }
}
