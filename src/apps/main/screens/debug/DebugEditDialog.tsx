import { useEffect, useState } from "react";
import { type KeyboardTypeOptions, View } from "react-native";
import { reportFailure } from "../../../../foundation/errorReporting";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { AutoFocusInput } from "../../../../ui/overlays/AutoFocusInput";
import { DialogWindow } from "../../../../ui/overlays/DialogWindow";

interface Props {
  title: string;
  isOpen: boolean;
  defaultContent?: string;
  keyboardType?: KeyboardTypeOptions;
  /** Whether the user can save an empty string. */
  allowEmpty?: boolean;
  onClose(): void;
  /** Saves the text. Returns true if the dialog should close. */
  onConfirm(text: string): boolean | Promise<boolean>;
}

/** Dialog in which the user edits one line of text. */
export function DebugEditDialog(props: Props) {
  const { title, isOpen, defaultContent = "", keyboardType, allowEmpty, onClose } = props;
  const [text, setText] = useState(defaultContent);
  const [isBusy, setIsBusy] = useState(false);
  useEffect(() => setText(isOpen ? defaultContent : ""), [isOpen, defaultContent]);
  const save = async () => {
    setIsBusy(true);
    try {
      if (await props.onConfirm(text)) onClose();
    } catch (error) {
      reportFailure(`Saving failed in the dialog "${title}":`, error);
    } finally {
      setIsBusy(false);
    }
  };
  return (
    <DialogWindow accessibilityLabel={title} isOpen={isOpen} onClose={onClose}>
      <Text className="font-bold text-lg text-typography-main">{title}</Text>
      <AutoFocusInput
        className="my-5 h-12 rounded-xl border-2 border-outline-main px-3 text-md text-typography-main focus:border-typography-main"
        keyboardType={keyboardType}
        value={text}
        onChangeText={setText}
      />
      <View className="flex-row justify-end gap-3">
        <Button variant="outline" onPress={onClose}>
          <ButtonText>Cancel</ButtonText>
        </Button>
        <Button disabled={!allowEmpty && !text.trim()} onPress={() => fireAndForget(save())}>
          <ButtonText isBusy={isBusy}>Save</ButtonText>
        </Button>
      </View>
    </DialogWindow>
  );
}
