/** Feature flags from the server. Used only on iOS. */
export interface FuncControlInfo {
  jumpBackEnabled?: boolean;
}
