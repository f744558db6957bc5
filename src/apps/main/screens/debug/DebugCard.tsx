import type { ComponentProps } from "react";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";

/** A titled group of rows on the Debug screen. */
export function DebugCard(props: Pick<ComponentProps<typeof SectionCard>, "title" | "items">) {
  return <SectionCard icon={AppIconSet.InfoIcon} {...props} />;
}
