interface TimeLimitSettings {
  limitTime: number;
  warnTime: number;
  onTimeLimit(): void;
  onTimeWarning(): void;
}

/** Ends a recording that has become too long, and warns shortly before. */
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
