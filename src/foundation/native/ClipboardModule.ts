import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface ClipboardModuleSpec extends TurboModule {
  /** Rejects when the text is not on the clipboard afterwards. */
  setText(text: string): Promise<void>;
}

/** Only the main app has it. */
export const ClipboardModule = TurboModuleRegistry.get<ClipboardModuleSpec>("ClipboardModule");
