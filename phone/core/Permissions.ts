import type { PermissionState } from "../contract";
import type { Prompts } from "./Prompts";
import type { Settings } from "./Settings";

interface Question {
  setting: "microphone" | "notifications";
  question: string;
  /** The answer that grants it. */
  yes: string;
}

const KNOWN: Record<string, Question> = {
  "android.permission.RECORD_AUDIO": {
    setting: "microphone",
    question: "Allow Talvoran to record audio?",
    yes: "While using the app",
  },
  "android.permission.POST_NOTIFICATIONS": {
    setting: "notifications",
    question: "Allow Talvoran to send you notifications?",
    yes: "Allow",
  },
};

export type PermissionAnswer = "granted" | "denied" | "never_ask_again";

/** What both apps may do, as a person has answered. */
export class Permissions {
  /** The second refusal is for good. */
  readonly #refusedOnce = new Set<string>();

  constructor(
    private readonly settings: Settings,
    private readonly prompts: Prompts,
  ) {}

  state(permission: string): PermissionState {
    const known = KNOWN[permission];
    return known ? this.settings.now.permissions[known.setting] : "blocked";
  }

  async request(permission: string): Promise<PermissionAnswer> {
    const known = KNOWN[permission];
    if (!known) return "never_ask_again";
    const { setting, question, yes } = known;
    const state = this.settings.now.permissions[setting];
    if (state === "granted") return "granted";
    if (state === "blocked") return "never_ask_again";

    const choices = [yes, "Don't allow"];
    const choice = await this.prompts.ask({ title: question, choices, isActivity: true });
    if (choice === yes) {
      this.settings.change({ permissions: { [setting]: "granted" } });
      return "granted";
    }
    // Whoever leaves the question has not refused.
    if (choice === null) return "denied";
    if (!this.#refusedOnce.has(permission)) {
      this.#refusedOnce.add(permission);
      return "denied";
    }
    this.#refusedOnce.delete(permission);
    this.settings.change({ permissions: { [setting]: "blocked" } });
    return "never_ask_again";
  }
}
