import { memo } from "react";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { formatSectionTitle } from "./formatSectionTitle";

interface Props {
  time: number;
  today: number;
  isFirst: boolean;
}

/** Heading above the dictations of one day. */
export const DayTitle = memo(function DayTitle({ time, today, isFirst }: Props) {
  const { t, i18n } = useTranslation();
  return (
    <Text
      role="heading"
      className={mergeClasses(
        "pb-3 font-bold text-typography-primary text-xl leading-xl",
        !isFirst && "pt-8",
      )}
    >
      {formatSectionTitle(time, today, t, i18n.language)}
    </Text>
  );
});
