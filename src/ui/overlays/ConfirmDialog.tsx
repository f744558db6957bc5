import { useEffect, useRef, useState } from "react";
import { ScrollView, View } from "react-native";
import { reportFailure } from "../../foundation/errorReporting";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../i18n/i18n";
import { Button } from "../controls/button/Button";
import { ButtonText } from "../controls/button/ButtonText";
import { Text } from "../controls/Text";
import { mergeClasses } from "../theme/mergeClasses";
import { DialogWindow } from "./DialogWindow";

interface Props {
  title: string;
  message: string;
  isOpen: boolean;
  /** Called when the dialog should close. The caller must then set `isOpen` to false. */
  onClose?(): void;
  onCancel?(): void;
  /**
   * Called when the user confirms. The dialog stays open until the returned promise resolves. If
   * the promise rejects, the user can try again.
   */
  onConfirm(): unknown;
  confirmText?: string;
  cancelText?: string;
  hideCancelButton?: boolean;
}

/** Dialog that asks the user to confirm an action. */
export function ConfirmDialog(props: Props) {
  const close = () => props.onClose?.();
  return (
    <DialogWindow accessibilityLabel={props.title} isOpen={props.isOpen} onClose={close}>
      <Text role="heading" className="font-bold text-typography-main text-xl leading-xl">
        {props.title}
      </Text>
      <ScrollView className="mt-4 shrink grow-0" bounces={false}>
        <Text className="text-md text-typography-secondary leading-xl">{props.message}</Text>
      </ScrollView>
      <DialogButtons {...props} />
    </DialogWindow>
  );
}

function DialogButtons({ onClose, onCancel, onConfirm, ...props }: Props) {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const isMountedRef = useIsMountedRef();
  const cancel = () => {
    onCancel?.();
    onClose?.();
  };
  const confirm = async () => {
    setBusy(true);
    try {
      await onConfirm();
      // Call `onClose` only if this dialog is still open. Otherwise, it could close the next one.
      if (isMountedRef.current) onClose?.();
    } catch (error) {
      reportFailure("The confirmed action failed:", error);
    } finally {
      setBusy(false);
    }
  };
  const buttonClassName = "h-10 rounded-full px-4 py-2";
  return (
    <View className="mt-6 flex-row flex-wrap justify-end gap-3">
      {!props.hideCancelButton && (
        <Button
          variant="outline"
          action="secondary"
          size="sm"
          className={buttonClassName}
          onPress={cancel}
        >
          <ButtonText className="font-normal text-md text-typography-primary">
            {props.cancelText ?? t("history__actions__delete_confirm_cancel")}
          </ButtonText>
        </Button>
      )}
      <Button
        disabled={isBusy}
        className={mergeClasses(buttonClassName, isBusy && "bg-primary-disable opacity-100")}
        onPress={() => fireAndForget(confirm())}
      >
        <ButtonText
          className={mergeClasses("font-normal text-md", isBusy && "text-typography-disable")}
        >
          {props.confirmText ?? t("history__header__turn_off_confirm")}
        </ButtonText>
      </Button>
    </View>
  );
}

function useIsMountedRef() {
  const isMountedRef = useRef(true);
  useEffect(() => {
    isMountedRef.current = true;
    return () => {
      isMountedRef.current = false;
    };
  }, []);
  return isMountedRef;
}
