import { type ReactNode, useState } from "react";
import { Alert } from "react-native";
import { IS_IOS } from "../../foundation/platformConstants";
import { t } from "../../i18n/i18n";
import { ConfirmDialog } from "./ConfirmDialog";
import { runWithErrorToast } from "./runWithErrorToast";

export interface Question {
  title: string;
  message: string;
  confirmText: string;
  /** Nobody waits for it: the dialog closes at once. */
  onConfirm(): Promise<unknown>;
}

/** One dialog for all that a page asks before it deletes. Draw `dialog` anywhere in the page. */
export function useConfirmDialog(): { ask(question: Question): void; dialog: ReactNode } {
  const [question, setQuestion] = useState<Question>();
  const [isOpen, setOpen] = useState(false);
  const [ask] = useState(() => (question: Question) => {
    if (IS_IOS) return alert(question);
    setQuestion(question);
    setOpen(true);
  });
  const dialog = question && (
    <ConfirmDialog
      {...question}
      isOpen={isOpen}
      onClose={() => setOpen(false)}
      onConfirm={() => runWithErrorToast(question.onConfirm())}
    />
  );
  return { ask, dialog };
}

const alert = ({ title, message, confirmText, onConfirm }: Question) =>
  Alert.alert(title, message, [
    { text: t("history__actions__delete_confirm_cancel"), style: "cancel" },
    { text: confirmText, style: "destructive", onPress: () => runWithErrorToast(onConfirm()) },
  ]);
