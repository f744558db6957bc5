import { ClipboardModule } from "../../foundation/native/ClipboardModule";
import { required } from "../../foundation/native/required";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "./GlobalToast";

/** However often somebody copies it, one message tells of it. */
export async function copyText(
  text: string,
  toastId: string,
  message = "history__copy__success",
): Promise<void> {
  await required(ClipboardModule, "ClipboardModule").setText(text);
  if (!GlobalToast.isActive(toastId)) GlobalToast.success(t(message), { id: toastId });
}
