import { useNavigation } from "@react-navigation/native";
import { useRef } from "react";
import { Animated, KeyboardAvoidingView } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { IS_GOOGLE_DEVICE } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { getMotionDuration } from "../../../../ui/motion";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import type { LanguageListItem } from "./LanguageListItem";
import { SelectLanguageList } from "./SelectLanguageList";

/** Delay before the screen closes after a selection, so that the user sees the new selection. */
const GO_BACK_DELAY_MS = 300;
/** Moves the list up during a search, to take the place of the header. */
const SEARCH_LIST_OFFSET = -56;
/**
 * Height of the bar above the keyboard on Google devices. The reported keyboard height doesn't
 * include it.
 */
const GOOGLE_KEYBOARD_BAR_HEIGHT = IS_GOOGLE_DEVICE ? 32 : 0;

interface Props<Item extends LanguageListItem> {
  titleKey: string;
  languages: readonly Item[];
  value?: string;
  onSelect(language: Item): Promise<unknown>;
}

/** Screen on which the user selects one language. It closes after the selection. */
export function LanguagePage<Item extends LanguageListItem>(props: Props<Item>) {
  const { titleKey, languages, value, onSelect } = props;
  const { t } = useTranslation();
  const { top } = useSafeAreaInsets();
  const goBackAfterSave = useGoBackAfterSave();
  const { translateY, opacity, startSearch, endSearch } = useSearchAnimation();
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <Animated.View
        style={{ flex: 1, marginBottom: SEARCH_LIST_OFFSET, transform: [{ translateY }] }}
      >
        <Animated.View style={{ opacity }}>
          <PageHeader
            leftNode={<PageHeaderBackButton />}
            mainNode={<PageHeaderTitle>{t(titleKey)}</PageHeaderTitle>}
          />
        </Animated.View>
        <KeyboardAvoidingView
          behavior="padding"
          keyboardVerticalOffset={top + SEARCH_LIST_OFFSET + GOOGLE_KEYBOARD_BAR_HEIGHT}
          className="flex-1"
          style={{ marginBottom: -SEARCH_LIST_OFFSET }}
        >
          <SelectLanguageList
            data={languages}
            value={value}
            onChange={(language) => goBackAfterSave(onSelect(language))}
            searchProps={{ onFocus: startSearch, onBlur: endSearch }}
          />
        </KeyboardAvoidingView>
      </Animated.View>
    </PageContainer>
  );
}

/**
 * Returns a function that closes the screen once the given selection has been stored. If the user
 * selects several languages quickly, the screen still closes only once.
 */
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
    // Close the screen even if the selection couldn't be stored. An error toast informs the user.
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
    translateY: progress.interpolate({ inputRange: [0, 1], outputRange: [0, SEARCH_LIST_OFFSET] }),
    opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }),
    startSearch: createAnimation(1, 300),
    endSearch: createAnimation(0, 200),
  };
}
