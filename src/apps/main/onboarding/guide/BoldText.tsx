import type { ReactNode } from "react";
import { Text } from "../../../../ui/controls/Text";

/** Bold text for the names of system settings within an instruction. */
export function BoldText({ children }: { children: ReactNode }) {
  return <Text className="font-bold text-typography-primary">{children}</Text>;
}
