/** Result of a native function that reports errors as a code instead of rejecting. */
export interface NativeResult<Data = unknown> {
  /** 0 means success. */
  code: number;
  /** Used only in logs. Never shown to the user. */
  message: string;
  data?: Data;
}
