/** What the makers have switched on; on Android there is nothing to switch. */
export interface FuncControlInfo {
  jumpBackEnabled?: boolean;
}
