import type { ReactNode } from "react";
import { IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { interpolateElements } from "../../../../ui/controls/interpolateElements";
import { Text } from "../../../../ui/controls/Text";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

interface Props {
  /** The sentence, with the places of key and reading in it, where the language wants them. */
  textKey: string;
  icon: ReactNode;
  /** The part of the sentence that matters most: what to read aloud. */
  readAloudTextKey: string;
}

/** What to do, one thing after the other in a single sentence. */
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
