import type { Phone } from "../Phone";

const QUESTIONS: Record<string, { setting: "microphone" | "notifications"; title: string }> = {
  "android.permission.RECORD_AUDIO": {
    setting: "microphone",
    title: "Allow Talvoran to record audio?",
  },
  "android.permission.POST_NOTIFICATIONS": {
    setting: "notifications",
    title: "Allow Talvoran to send you notifications?",
  },
};

/**
 * Asks for a permission. A module of its own, since calls to one module wait
 * for each other and this one waits for a person.
 */
export class PermissionPromptModule {
  constructor(private readonly phone: Phone) {}

  async request(permission: string): Promise<"granted" | "denied" | "never_ask_again"> {
    const state = this.phone.permission(permission);
    const question = QUESTIONS[permission];
    if (state === "granted") return "granted";
    if (state === "blocked" || !question) return "never_ask_again";

    const { title, setting } = question;
    const choice = await this.phone.prompts.ask({ title, choices: ["Allow", "Don't allow"] });
    if (choice === "Allow") {
      this.phone.settings.change({ permissions: { [setting]: "granted" } });
      return "granted";
    }
    const { refusedOnce } = this.phone;
    if (choice === null || !refusedOnce.has(permission)) {
      if (choice) refusedOnce.add(permission);
      return "denied";
    }
    refusedOnce.delete(permission);
    this.phone.settings.change({ permissions: { [setting]: "blocked" } });
    return "never_ask_again";
  }
}
