import type { ComponentProps } from "react";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";

/** A group of the workshop's rows under its name. */
export function DebugCard(props: Pick<ComponentProps<typeof SectionCard>, "title" | "items">) {
  return <SectionCard icon={AppIconSet.InfoIcon} {...props} />;
}
