const ATTEMPTS = 10;

/** Tries again what a phone now and then fails to do, and what must not stay undone. */
export async function insist<Result>(step: () => Result | Promise<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step();
    } catch (error) {
      if (attempt === ATTEMPTS) throw error;
    }
  }
}
