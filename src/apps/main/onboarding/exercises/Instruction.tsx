import { Fragment, type ReactNode } from "react";
import { IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { Text } from "../../../../ui/controls/Text";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

/** What to do, one thing after the other in a single sentence. */
export function Instruction({ parts }: { parts: ReactNode[] }) {
  return parts.map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a sentence never change places
    <Fragment key={index}>
      {index > 0 && ", "}
      {part}
    </Fragment>
  ));
}

/** The part of the sentence that matters most. */
export function Highlight({ children }: { children: ReactNode }) {
  return (
    <Text className={mergeClasses("text-accent-main", IS_LARGE_SCREEN && "text-xl")}>
      {children}
    </Text>
  );
}
