import { useNavigation } from "@react-navigation/native";
import { useRef } from "react";
import { Animated, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTranslation } from "../../../../i18n/i18n";
import { getMotionDuration } from "../../../../ui/motion";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PAGE_HEADER_HEIGHT, PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import type { LanguageListItem } from "./LanguageListItem";
import { SelectLanguageList } from "./SelectLanguageList";

/** Long enough to see the mark move. */
const BACK_DELAY = 300;
/** The list takes the header's place. */
const LIFT = -56;

interface Props<Item extends LanguageListItem> {
  title: string;
  languages: readonly Item[];
  value?: string;
  choose(language: Item): Promise<unknown>;
}

/** One question, one answer: the page goes back by itself once a language is chosen. */
export function LanguagePage<Item extends LanguageListItem>(props: Props<Item>) {
  const { title, languages, value, choose } = props;
  const { t } = useTranslation();
  const { top } = useSafeAreaInsets();
  const goBack = useGoBackOnce();
  const { lift, opacity, begin, end } = useSearchMovement();
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <Animated.View style={{ flex: 1, marginBottom: LIFT, transform: [{ translateY: lift }] }}>
        <Animated.View style={{ opacity }}>
          <PageHeader
            leftNode={<PageHeaderBackButton />}
            mainNode={<PageHeaderTitle>{t(title)}</PageHeaderTitle>}
          />
        </Animated.View>
        <View className="flex-1" style={{ marginBottom: -LIFT }}>
          <SelectLanguageList
            data={languages}
            value={value}
            onChange={(language) => goBack(choose(language))}
            searchProps={{ onFocus: begin, onBlur: end }}
            topWhileSearching={top + PAGE_HEADER_HEIGHT + LIFT}
          />
        </View>
      </Animated.View>
    </PageContainer>
  );
}

/** A second tap within the delay changes the choice, and closes no page beneath this one. */
function useGoBackOnce() {
  const navigation = useNavigation();
  const isLeaving = useRef(false);
  return (chosen: Promise<unknown>) => {
    const leave = () => {
      if (isLeaving.current) return;
      isLeaving.current = true;
      setTimeout(() => {
        if (navigation.isFocused()) navigation.goBack();
      }, BACK_DELAY);
    };
    // Also when it could not be stored: the page has nothing more to say.
    chosen.then(leave, leave);
    runWithErrorToast(chosen);
  };
}

function useSearchMovement() {
  const progress = useRef(new Animated.Value(0)).current;
  const move = (toValue: number, durationMs: number) => () => {
    const duration = getMotionDuration(durationMs);
    Animated.timing(progress, { toValue, duration, useNativeDriver: true }).start();
  };
  return {
    lift: progress.interpolate({ inputRange: [0, 1], outputRange: [0, LIFT] }),
    opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }),
    begin: move(1, 300),
    end: move(0, 200),
  };
}
