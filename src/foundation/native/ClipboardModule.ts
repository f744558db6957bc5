import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface ClipboardModuleSpec extends TurboModule {
  /**
   * Copies the text to the clipboard. Rejects if the clipboard doesn't contain the text afterwards.
   */
  setText(text: string): Promise<void>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const ClipboardModule = TurboModuleRegistry.get<ClipboardModuleSpec>("ClipboardModule");
