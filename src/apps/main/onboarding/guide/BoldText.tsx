import type { ReactNode } from "react";
import { Text } from "../../../../ui/controls/Text";

/** The words of a sentence that stand on the system's pages. */
export function BoldText({ children }: { children: ReactNode }) {
  return <Text className="font-bold text-typography-primary">{children}</Text>;
}
