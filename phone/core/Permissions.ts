import type { PermissionState } from "../contract";
import type { PromptQueue } from "./PromptQueue";
import type { SettingsStore } from "./SettingsStore";

interface PermissionPrompt {
  setting: "microphone" | "notifications";
  question: string;
  /** The label of the button that grants the permission. */
  allowLabel: string;
}

const PERMISSION_PROMPTS: Record<string, PermissionPrompt> = {
  "android.permission.RECORD_AUDIO": {
    setting: "microphone",
    question: "Allow Talvoran to record audio?",
    allowLabel: "While using the app",
  },
  "android.permission.POST_NOTIFICATIONS": {
    setting: "notifications",
    question: "Allow Talvoran to send you notifications?",
    allowLabel: "Allow",
  },
};

export type PermissionResult = "granted" | "denied" | "never_ask_again";

/** The permissions that the user has granted or denied. Both apps share them. */
export class Permissions {
  /**
   * Permissions that the user has denied once. After a second denial, Android no longer asks for
   * them.
   */
  readonly #deniedOnce = new Set<string>();

  constructor(
    private readonly settings: SettingsStore,
    private readonly prompts: PromptQueue,
  ) {}

  getState(permission: string): PermissionState {
    const permissionPrompt = PERMISSION_PROMPTS[permission];
    return permissionPrompt
      ? this.settings.current.permissions[permissionPrompt.setting]
      : "blocked";
  }

  async request(permission: string): Promise<PermissionResult> {
    const permissionPrompt = PERMISSION_PROMPTS[permission];
    if (!permissionPrompt) return "never_ask_again";
    const { setting, question, allowLabel } = permissionPrompt;
    const state = this.settings.current.permissions[setting];
    if (state === "granted") return "granted";
    if (state === "blocked") return "never_ask_again";

    const choices = [allowLabel, "Don't allow"];
    const choice = await this.prompts.show({ title: question, choices, isActivity: true });
    if (choice === allowLabel) {
      this.settings.update({ permissions: { [setting]: "granted" } });
      return "granted";
    }
    // Dismissing the prompt denies this request, but doesn't count towards a permanent denial.
    if (choice === null) return "denied";
    if (!this.#deniedOnce.has(permission)) {
      this.#deniedOnce.add(permission);
      return "denied";
    }
    this.#deniedOnce.delete(permission);
    this.settings.update({ permissions: { [setting]: "blocked" } });
    return "never_ask_again";
  }
}
