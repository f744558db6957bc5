import { ScrollView } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { copyText } from "../../../../ui/overlays/copyText";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";

/** Opens a sheet that displays a long text. */
export const showTextSheet = (text: string, header?: React.ReactNode): void =>
  GlobalActionSheet.show({
    render: () => (
      <>
        {header}
        <ScrollView style={{ height: 500 }}>
          <Text selectable className="font-mono text-typography-main text-xs">
            {text}
          </Text>
        </ScrollView>
      </>
    ),
  });

export const showCopyableText = (text: string): void =>
  showTextSheet(
    text,
    <Button className="mb-3 self-start" onPress={() => fireAndForget(copyText(text, "debug-copy"))}>
      <ButtonText>Copy</ButtonText>
    </Button>,
  );
