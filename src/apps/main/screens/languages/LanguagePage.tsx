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
const GO_BACK_DELAY_MS = 300;
/** The list takes the header's place. */
const SEARCH_OFFSET = -56;

interface Props<Item extends LanguageListItem> {
  titleKey: string;
  languages: readonly Item[];
  value?: string;
  onSelect(language: Item): Promise<unknown>;
}

/** One question, one answer: the page goes back by itself once a language is chosen. */
export function LanguagePage<Item extends LanguageListItem>(props: Props<Item>) {
  const { titleKey, languages, value, onSelect } = props;
  const { t } = useTranslation();
  const { top } = useSafeAreaInsets();
  const goBackAfterSave = useGoBackAfterSave();
  const { translateY, opacity, startSearch, endSearch } = useSearchAnimation();
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <Animated.View style={{ flex: 1, marginBottom: SEARCH_OFFSET, transform: [{ translateY }] }}>
        <Animated.View style={{ opacity }}>
          <PageHeader
            leftNode={<PageHeaderBackButton />}
            mainNode={<PageHeaderTitle>{t(titleKey)}</PageHeaderTitle>}
          />
        </Animated.View>
        <View className="flex-1" style={{ marginBottom: -SEARCH_OFFSET }}>
          <SelectLanguageList
            data={languages}
            value={value}
            onChange={(language) => goBackAfterSave(onSelect(language))}
            searchProps={{ onFocus: startSearch, onBlur: endSearch }}
            topWhileSearching={top + PAGE_HEADER_HEIGHT + SEARCH_OFFSET}
          />
        </View>
      </Animated.View>
    </PageContainer>
  );
}

/** A second tap within the delay changes the choice, and closes no page beneath this one. */
function useGoBackAfterSave() {
  const navigation = useNavigation();
  const isLeavingRef = useRef(false);
  return (savePromise: Promise<unknown>) => {
    const scheduleGoBack = () => {
      if (isLeavingRef.current) return;
      isLeavingRef.current = true;
      setTimeout(() => {
        if (navigation.isFocused()) navigation.goBack();
      }, GO_BACK_DELAY_MS);
    };
    // Also when it could not be stored: the page has nothing more to say.
    savePromise.then(scheduleGoBack, scheduleGoBack);
    runWithErrorToast(savePromise);
  };
}

function useSearchAnimation() {
  const progress = useRef(new Animated.Value(0)).current;
  const createAnimation = (toValue: number, durationMs: number) => () => {
    const duration = getMotionDuration(durationMs);
    Animated.timing(progress, { toValue, duration, useNativeDriver: true }).start();
  };
  return {
    translateY: progress.interpolate({ inputRange: [0, 1], outputRange: [0, SEARCH_OFFSET] }),
    opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }),
    startSearch: createAnimation(1, 300),
    endSearch: createAnimation(0, 200),
  };
}
