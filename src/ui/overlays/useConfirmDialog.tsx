import { type ReactNode, useState } from "react";
import { Alert } from "react-native";
import { IS_IOS } from "../../foundation/platformConstants";
import { t } from "../../i18n/i18n";
import { ConfirmDialog } from "./ConfirmDialog";
import { runWithErrorToast } from "./runWithErrorToast";

export interface ConfirmDialogOptions {
  title: string;
  message: string;
  confirmText: string;
  /**
   * Called when the user confirms. The dialog closes immediately, without waiting for the promise.
   */
  onConfirm(): Promise<unknown>;
}

/**
 * Provides a confirmation dialog that all actions of a screen can share. The screen must render
 * `dialog`, but its position doesn't matter.
 */
export function useConfirmDialog(): {
  showConfirmDialog(options: ConfirmDialogOptions): void;
  dialog: ReactNode;
} {
  const [options, setOptions] = useState<ConfirmDialogOptions>();
  const [isOpen, setOpen] = useState(false);
  const [showConfirmDialog] = useState(() => (newOptions: ConfirmDialogOptions) => {
    if (IS_IOS) return showNativeAlert(newOptions);
    setOptions(newOptions);
    setOpen(true);
  });
  const dialog = options && (
    <ConfirmDialog
      {...options}
      isOpen={isOpen}
      onClose={() => setOpen(false)}
      onConfirm={() => runWithErrorToast(options.onConfirm())}
    />
  );
  return { showConfirmDialog, dialog };
}

const showNativeAlert = ({ title, message, confirmText, onConfirm }: ConfirmDialogOptions) =>
  Alert.alert(title, message, [
    { text: t("history__actions__delete_confirm_cancel"), style: "cancel" },
    { text: confirmText, style: "destructive", onPress: () => runWithErrorToast(onConfirm()) },
  ]);
