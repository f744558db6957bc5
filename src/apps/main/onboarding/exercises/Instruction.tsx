import type { ReactNode } from "react";
import { IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { interpolateElements } from "../../../../ui/controls/interpolateElements";
import { Text } from "../../../../ui/controls/Text";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

interface Props {
  /** Translation key of the whole sentence, which has placeholders for the other two. */
  textKey: string;
  icon: ReactNode;
  /** Translation key of the highlighted part, which asks the user to read the sample text aloud. */
  readAloudTextKey: string;
}

/** The instruction of an exercise: one sentence with an icon and a highlighted part. */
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
