import { ClipboardModule } from "../../foundation/native/ClipboardModule";
import { requireModule } from "../../foundation/native/requireModule";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "./GlobalToast";

/**
 * Copies text to the clipboard and shows a confirmation toast. Repeated taps don't open another
 * toast.
 */
export async function copyText(
  text: string,
  toastId: string,
  messageKey = "history__copy__success",
): Promise<void> {
  await requireModule(ClipboardModule, "ClipboardModule").setText(text);
  if (!GlobalToast.isActive(toastId)) GlobalToast.success(t(messageKey), { id: toastId });
}
