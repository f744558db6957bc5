/** Result of a module that reports failures by a code instead of rejecting. */
export interface NativeResult<Data = unknown> {
  /** 0 means success. */
  code: number;
  /** For logs. The user never sees it. */
  message: string;
  data?: Data;
}
