import { NavigationContext } from "@react-navigation/native";
import { type ComponentProps, type ComponentRef, useContext, useEffect, useRef } from "react";
import { AccessibilityInfo, type Text as NativeText } from "react-native";
import { useAccessibilityState } from "../../foundation/state/accessibilityState";
import { Text } from "../controls/Text";

/**
 * Delay before a screen reader focuses the title. The previous page must have disappeared by then.
 */
const FOCUS_DELAY_MS = 500;

/**
 * Heading of a page. When the page opens, or when the user returns to it, a screen reader focuses
 * the heading and reads it. Android itself does this only for new windows.
 */
export function PageTitle(props: ComponentProps<typeof Text>) {
  const titleRef = useRef<ComponentRef<typeof NativeText>>(null);
  const navigation = useContext(NavigationContext);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const focusTitle = () => {
      clearTimeout(timer);
      timer = setTimeout(() => {
        const title = navigation?.isFocused() === false ? null : titleRef.current;
        if (title && useAccessibilityState.getState().isScreenReaderOn)
          AccessibilityInfo.sendAccessibilityEvent(title, "focus");
      }, FOCUS_DELAY_MS);
    };
    const parentNavigation = navigation?.getParent();
    // Don't focus the title when the user switches tabs, so that the focus stays on the tab bar.
    if (!parentNavigation) focusTitle();
    const unsubscribe = (parentNavigation ?? navigation)?.addListener("focus", focusTitle);
    return () => {
      clearTimeout(timer);
      unsubscribe?.();
    };
  }, [navigation]);
  return <Text role="heading" ref={titleRef} {...props} />;
}
