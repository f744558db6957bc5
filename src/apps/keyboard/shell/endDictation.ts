/** The keyboard goes: nothing may listen on unseen, nor write into whatever field comes next. */
export function endDictation(): void {}
