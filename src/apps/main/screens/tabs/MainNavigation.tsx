import { createBottomTabNavigator } from "@react-navigation/bottom-tabs";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { type AppIcon, AppIconSet } from "../../../../ui/icons/AppIconSet";
import { lightColors } from "../../../../ui/theme/colors";
import { usePermissionInfoState } from "../../onboarding/permissions/permissionInfoState";
import { AccountPage } from "../account/AccountPage";
import { DictionaryPage } from "../dictionary/DictionaryPage";
import { HistoryPage } from "../history/HistoryPage";
import { HomePage } from "../home/HomePage";

const TAB_BAR_HEIGHT = 64;
const ICON_SIZE = 24;

const Tab = createBottomTabNavigator();

const createTabIcon = (Outline: AppIcon, Filled: AppIcon) =>
  function TabIcon({ focused }: { focused: boolean }) {
    const Icon = focused ? Filled : Outline;
    return (
      <Icon
        size={ICON_SIZE}
        className={focused ? "text-typography-main" : "text-typography-tertiary"}
      />
    );
  };

const { HomeIcon, HomeIconFilled, HistoryIcon, HistoryIconFilled } = AppIconSet;
const { DictionaryIcon, DictionaryIconFilled, AccountIcon, AccountIconFilled } = AppIconSet;

const MAIN_TABS = [
  { name: "Home", component: HomePage, icon: createTabIcon(HomeIcon, HomeIconFilled) },
  { name: "History", component: HistoryPage, icon: createTabIcon(HistoryIcon, HistoryIconFilled) },
  {
    name: "Dictionary",
    component: DictionaryPage,
    icon: createTabIcon(DictionaryIcon, DictionaryIconFilled),
  },
  { name: "Account", component: AccountPage, icon: createTabIcon(AccountIcon, AccountIconFilled) },
] as const;

/** Main screen with four tabs. Displayed to signed-in users who have finished the onboarding. */
export function MainNavigation() {
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const hasAccountBadge = useHasAccountBadge();
  return (
    <Tab.Navigator
      screenOptions={{
        headerShown: false,
        tabBarActiveTintColor: lightColors.typography.main,
        tabBarInactiveTintColor: lightColors.typography.tertiary,
        tabBarStyle: {
          height: TAB_BAR_HEIGHT + bottom,
          borderTopWidth: 0,
          elevation: 0,
          backgroundColor: lightColors.background.main,
        },
      }}
    >
      {MAIN_TABS.map(({ name, component, icon }) => {
        const title = t(`${name.toLowerCase()}__title`);
        const hasBadge = name === "Account" && hasAccountBadge;
        return (
          <Tab.Screen
            key={name}
            name={name}
            component={component}
            options={{
              tabBarLabel: ({ color }) => (
                <Text numberOfLines={1} adjustsFontSizeToFit className="text-xs" style={{ color }}>
                  {title}
                </Text>
              ),
              tabBarIcon: icon,
              // Tell screen reader users what the badge means.
              tabBarAccessibilityLabel: hasBadge
                ? `${title}, ${t("account__notification__turn_on")}`
                : title,
              tabBarBadge: hasBadge ? "" : undefined,
              tabBarBadgeStyle: TAB_BADGE_STYLE,
            }}
          />
        );
      })}
    </Tab.Navigator>
  );
}

const TAB_BADGE_STYLE = {
  minWidth: 10,
  maxWidth: 10,
  height: 10,
  borderRadius: 5,
  borderWidth: 1,
  borderColor: lightColors.background.main,
  backgroundColor: lightColors.error.main,
};

/**
 * Returns whether to show a badge on the Account tab. The badge appears if notifications are
 * disabled although the app has asked for them. It disappears once the user has opened the Account
 * screen.
 */
function useHasAccountBadge(): boolean {
  const isNotificationEnabled = usePermissionInfoState((state) => state.notificationEnabled);
  const { hasShowNotificationDot, hasShowNotificationAlert } = useAppSettingsState();
  return !isNotificationEnabled && !hasShowNotificationDot && hasShowNotificationAlert === true;
}
