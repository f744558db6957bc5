/// <reference types="nativewind/types" />
import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { KeyboardAvoidingView, TextInput, View } from "react-native";
import { usePreventBack } from "../../src/apps/main/shell/navigation/usePreventBack";
import { Button } from "../../src/ui/controls/button/Button";
import { ButtonText } from "../../src/ui/controls/button/ButtonText";
import { Menu } from "../../src/ui/controls/menu/Menu";
import { MenuItem } from "../../src/ui/controls/menu/MenuItem";
import { MenuItemLabel } from "../../src/ui/controls/menu/MenuItemLabel";
import { Text } from "../../src/ui/controls/Text";
import { ConfirmDialog } from "../../src/ui/overlays/ConfirmDialog";
import { GlobalActionSheet } from "../../src/ui/overlays/GlobalActionSheet";
import { GlobalFeedback } from "../../src/ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../src/ui/overlays/GlobalToast";
import { PageContainer } from "../../src/ui/page/PageContainer";
import { PageContent } from "../../src/ui/page/PageContent";
import { PageHeader } from "../../src/ui/page/PageHeader";
import { PageHeaderBackButton } from "../../src/ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../src/ui/page/PageHeaderTitle";

const FRUIT_NAMES = ["Apple", "Pear", "Plum"];

export type DialogTexts = Record<"title" | "message", string> &
  Partial<Record<"confirmText" | "cancelText", string>>;
const DEFAULT_DIALOG_TEXTS: DialogTexts = {
  title: "Eat the apple?",
  message: "This cannot be undone.",
};

/** Test page that opens each kind of overlay, and displays what the user selects in it. */
export function OverlayPage() {
  const navigation = useNavigation();
  const [note, setNote] = useState("");
  usePreventBack(() => {
    setNote("");
    return note !== "";
  });
  const [choices, setChoices] = useState<string[]>([]);
  const [dialogTexts, setDialogTexts] = useState<DialogTexts | null>(null);
  useEffect(() => {
    window.testApi.showConfirmDialog = setDialogTexts;
  }, []);
  const addChoice = (name: string) => setChoices((previous) => [...previous, name]);
  const overlayOpeners: Record<string, () => void> = {
    Sheet: () =>
      GlobalActionSheet.showOptions({
        title: "Which fruit?",
        options: FRUIT_NAMES.map((text) => ({
          text,
          checked: text === "Pear",
          onPress: () => addChoice(text),
        })),
      }),
    Confirm: () =>
      GlobalActionSheet.showConfirm({ title: "Good news", description: "It is ripe." }),
    Dialog: () => setDialogTexts(DEFAULT_DIALOG_TEXTS),
    Toast: () => GlobalToast.success("Saved"),
    Loading: () => GlobalFeedback.loading("Picking fruit"),
    "Next page": () => navigation.navigate("About"),
  };
  return (
    <PageContainer className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>Overlays</PageHeaderTitle>}
        rightNode={
          <Menu
            placement="bottom right"
            trigger={(props) => (
              <Button variant="link" {...props}>
                <ButtonText>Menu</ButtonText>
              </Button>
            )}
          >
            {FRUIT_NAMES.map((name) => (
              <MenuItem key={name} onPress={() => addChoice(name)}>
                <MenuItemLabel>{name}</MenuItemLabel>
              </MenuItem>
            ))}
          </Menu>
        }
      />
      <KeyboardAvoidingView behavior="padding" className="flex-1">
        <PageContent className="gap-3">
          {Object.entries(overlayOpeners).map(([name, openOverlay]) => (
            <Button key={name} variant="outline" className="rounded-full" onPress={openOverlay}>
              <ButtonText>{name}</ButtonText>
            </Button>
          ))}
          <Text testID="chosen">{choices.join(" ")}</Text>
          <View className="flex-1" />
          <TextInput
            className="rounded-2xl bg-background-100 p-4 text-md"
            placeholder="A note"
            value={note}
            onChangeText={setNote}
          />
        </PageContent>
      </KeyboardAvoidingView>
      <ConfirmDialog
        {...(dialogTexts ?? DEFAULT_DIALOG_TEXTS)}
        isOpen={dialogTexts !== null}
        onClose={() => setDialogTexts(null)}
        onConfirm={() => {
          addChoice("eaten");
          return new Promise<void>((resolve) => {
            window.testApi.finishConfirmation = resolve;
          });
        }}
      />
    </PageContainer>
  );
}
