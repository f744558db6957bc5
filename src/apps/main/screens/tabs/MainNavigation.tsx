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

const BAR_HEIGHT = 64;
const ICON_SIZE = 24;

const Tab = createBottomTabNavigator();

const tabIcon = (Outline: AppIcon, Filled: AppIcon) =>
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

const TABS = [
  { name: "Home", component: HomePage, icon: tabIcon(HomeIcon, HomeIconFilled) },
  { name: "History", component: HistoryPage, icon: tabIcon(HistoryIcon, HistoryIconFilled) },
  {
    name: "Dictionary",
    component: DictionaryPage,
    icon: tabIcon(DictionaryIcon, DictionaryIconFilled),
  },
  { name: "Account", component: AccountPage, icon: tabIcon(AccountIcon, AccountIconFilled) },
] as const;

/** Where somebody who is signed in and set up is at home. */
export function MainNavigation() {
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const hasNews = useHasAccountDot();
  return (
    <Tab.Navigator
      screenOptions={{
        headerShown: false,
        tabBarActiveTintColor: lightColors.typography.main,
        tabBarInactiveTintColor: lightColors.typography.tertiary,
        tabBarStyle: {
          height: BAR_HEIGHT + bottom,
          borderTopWidth: 0,
          elevation: 0,
          backgroundColor: lightColors.background.main,
        },
      }}
    >
      {TABS.map(({ name, component, icon }) => {
        const title = t(`${name.toLowerCase()}__title`);
        const isMarked = name === "Account" && hasNews;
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
              // A screen reader hears what the dot is about.
              tabBarAccessibilityLabel: isMarked
                ? `${title}, ${t("account__notification__turn_on")}`
                : title,
              tabBarBadge: isMarked ? "" : undefined,
              tabBarBadgeStyle: DOT,
            }}
          />
        );
      })}
    </Tab.Navigator>
  );
}

const DOT = {
  minWidth: 10,
  maxWidth: 10,
  height: 10,
  borderRadius: 5,
  borderWidth: 1,
  borderColor: lightColors.background.main,
  backgroundColor: lightColors.error.main,
};

/** Somebody has declined notifications and never seen where they can be turned on later. */
function useHasAccountDot(): boolean {
  const isEnabled = usePermissionInfoState((state) => state.notificationEnabled);
  const { hasShowNotificationDot, hasShowNotificationAlert } = useAppSettingsState();
  return !isEnabled && !hasShowNotificationDot && hasShowNotificationAlert === true;
}
