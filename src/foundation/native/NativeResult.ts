/** How modules answer that report failures in a code instead of rejecting. */
export interface NativeResult<Data = unknown> {
  /** 0 means success. */
  code: number;
  /** For logs, not for people. */
  message: string;
  data?: Data;
}
