import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface ClipboardModuleSpec extends TurboModule {
  /** Rejects if the text isn't on the clipboard afterwards. */
  setText(text: string): Promise<void>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const ClipboardModule = TurboModuleRegistry.get<ClipboardModuleSpec>("ClipboardModule");
