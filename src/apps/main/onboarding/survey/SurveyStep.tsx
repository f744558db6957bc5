import { ScrollView, View } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import type { SurveyAnswerOption } from "./surveyOptions";

interface Props {
  title: string;
  answerOptions: SurveyAnswerOption[];
  value?: string;
  showBack?: boolean;
  onNext(): void;
  onBack?(): void;
  onChange(value: string): void;
}

/** Survey question with several options. The user can select one of them. */
export function SurveyStep(props: Props) {
  const { title, answerOptions, value, showBack = false, onNext, onBack, onChange } = props;
  const { t } = useTranslation();
  return (
    <View className="flex-1">
      <PageTitle className="px-6 pt-8 pb-6 font-bold text-2xl text-typography-primary leading-2xl">
        {title}
      </PageTitle>
      <ScrollView
        className="flex-1"
        contentContainerClassName={mergeClasses("gap-3 px-6 pb-4", IS_NARROW_SCREEN && "px-4")}
      >
        {groupInPairs(answerOptions).map((pair) => (
          <View key={pair[0]?.value} className="flex-row gap-3">
            {pair.map((option) => (
              <AnswerCard
                key={option.value}
                option={option}
                isSelected={option.value === value}
                onPress={() => onChange(option.value)}
              />
            ))}
            {pair.length === 1 && <View className="flex-1 border border-transparent p-3.5" />}
          </View>
        ))}
      </ScrollView>
      <View className="flex-row gap-3 p-6 pt-4">
        {showBack && (
          <Button
            variant="outline"
            action="secondary"
            size="xl"
            className="rounded-full px-6"
            onPress={onBack}
          >
            <ButtonText className="text-md text-typography-primary">{t("survey__back")}</ButtonText>
          </Button>
        )}
        <Button
          size="xl"
          className={mergeClasses("flex-1 rounded-full", !value && "bg-background-100 opacity-100")}
          disabled={!value}
          onPress={onNext}
        >
          <ButtonText className={mergeClasses("text-md", !value && "text-typography-disable")}>
            {t(showBack ? "survey__start_speaking" : "survey__continue")}
          </ButtonText>
        </Button>
      </View>
    </View>
  );
}

interface AnswerCardProps {
  option: SurveyAnswerOption;
  isSelected: boolean;
  onPress(): void;
}

function AnswerCard({ option: { icon: Icon, label }, isSelected, onPress }: AnswerCardProps) {
  const { t } = useTranslation();
  return (
    <Touchable
      role="radio"
      aria-checked={isSelected}
      className={mergeClasses(
        "min-h-[88px] flex-1 justify-between gap-3 rounded-2xl border border-outline-main bg-background-0 p-3.5",
        IS_NARROW_SCREEN && "p-3",
        isSelected && "border-typography-primary bg-background-100",
      )}
      onPress={onPress}
    >
      <Icon size={22} className="text-typography-primary" />
      <Text
        className={mergeClasses(
          "font-medium text-sm text-typography-primary leading-md",
          // Use a smaller font on narrow screens, because some options contain long words in many
          // languages.
          IS_NARROW_SCREEN && "text-xs leading-sm",
        )}
      >
        {t(label)}
      </Text>
    </Touchable>
  );
}

const groupInPairs = <Item,>(items: Item[]): Item[][] =>
  items.flatMap((_, index) => (index % 2 ? [] : [items.slice(index, index + 2)]));
