/** Feature flags from the server. On Android, there are none. */
export interface FuncControlInfo {
  jumpBackEnabled?: boolean;
}
