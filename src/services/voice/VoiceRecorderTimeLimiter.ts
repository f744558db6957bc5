interface TimeLimitSettings {
  limitTime: number;
  warnTime: number;
  onTimeLimit(): void;
  onTimeWarning(): void;
}

/**
 * Calls `onTimeWarning` some time before a recording reaches its maximum length, and `onTimeLimit`
 * when it does.
 */
export class VoiceRecorderTimeLimiter {
  #timers: ReturnType<typeof setTimeout>[] = [];

  constructor(private readonly settings: TimeLimitSettings) {}

  startLimit(): void {
    this.stopLimit();
    const { limitTime, warnTime, onTimeLimit, onTimeWarning } = this.settings;
    this.#timers = [setTimeout(onTimeLimit, limitTime), setTimeout(onTimeWarning, warnTime)];
  }

  stopLimit(): void {
    this.#timers.forEach(clearTimeout);
    this.#timers = [];
  }
}
