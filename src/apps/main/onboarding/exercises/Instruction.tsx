import type { ReactNode } from "react";
import { IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { interpolateElements } from "../../../../ui/controls/interpolateElements";
import { Text } from "../../../../ui/controls/Text";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

interface Props {
  /** Translation key of the instruction. It has placeholders for `icon` and `readAloudTextKey`. */
  textKey: string;
  icon: ReactNode;
  /** Translation key of the highlighted phrase that asks the user to read the sample text aloud. */
  readAloudTextKey: string;
}

/** Instruction for an exercise: a sentence with an inline icon and a highlighted phrase. */
export function Instruction({ textKey, icon, readAloudTextKey }: Props) {
  const { t } = useTranslation();
  return interpolateElements(t(textKey), {
    ICON: icon,
    READ: (
      <Text className={mergeClasses("text-accent-main", IS_LARGE_SCREEN && "text-xl")}>
        {t(readAloudTextKey)}
      </Text>
    ),
  });
}
