import { useEffect, useRef, useState } from "react";
import { Animated, Modal, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useTranslation } from "../../../../i18n/i18n";
import { CustomSwitch } from "../../../../ui/controls/CustomSwitch";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { useThrottle } from "../../../../ui/hooks/useThrottle";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PAGE_HEADER_HEIGHT } from "../../../../ui/page/PageHeader";
import { keepActiveActions, useKeepActiveState } from "../../keepActive/keepActive";
import { getAudioCloseDelayOptionText } from "../keepActive/getAudioCloseDelayOptionText";
import { showKeepActiveModeSheet } from "../keepActive/showKeepActiveModeSheet";

const SHOWN_FOR = 3000;
const FADE = 100;

/** Keeps the microphone ready for the keyboard, and says for a moment what that means. */
export function AudioStatusSwitch() {
  const isActive = useKeepActiveState();
  const { isOpen, opacity, open } = useBanner();
  const change = useThrottle(
    () => {
      open();
      const { enableKeepActive, disableKeepActive } = keepActiveActions;
      runBeside(isActive ? disableKeepActive() : enableKeepActive());
    },
    500,
    { trailing: false },
  );
  return (
    <>
      <CustomSwitch width={51} height={31} padding={2} value={isActive} onValueChange={change} />
      {isOpen && <Banner isActive={isActive} opacity={opacity} />}
    </>
  );
}

function useBanner() {
  const [isOpen, setIsOpen] = useState(false);
  const opacity = useRef(new Animated.Value(0)).current;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const fade = (toValue: number, done?: () => void) =>
    Animated.timing(opacity, { toValue, duration: FADE, useNativeDriver: true }).start(
      ({ finished }) => finished && done?.(),
    );
  const open = () => {
    clearTimeout(timer.current);
    setIsOpen(true);
    fade(1);
    timer.current = setTimeout(() => fade(0, () => setIsOpen(false)), SHOWN_FOR);
  };
  useEffect(() => () => clearTimeout(timer.current), []);
  return { isOpen, opacity, open };
}

function Banner({ isActive, opacity }: { isActive: boolean; opacity: Animated.Value }) {
  const { t } = useTranslation();
  const { top } = useSafeAreaInsets();
  const { iosKeepActiveMode, audioCloseDelaySeconds } = useAppSettingsState();
  const hasDelay = isActive && iosKeepActiveMode === "dynamicIsland";
  const delay = hasDelay ? getAudioCloseDelayOptionText(audioCloseDelaySeconds) : "";
  const Icon = isActive ? AppIconSet.CheckCircleIcon : AppIconSet.DisabledCircleIcon;
  return (
    <Modal transparent>
      <View pointerEvents="box-none" style={{ paddingTop: top + PAGE_HEADER_HEIGHT }}>
        <Animated.View style={{ opacity, marginHorizontal: 16 }}>
          <View className="min-h-16 flex-row items-center gap-3 rounded-2xl bg-primary-main px-4 shadow-lg">
            <Icon size={24} className={isActive ? "text-success-main" : "text-error-main"} />
            <View className="flex-1">
              <Text className="font-semibold text-background-0 text-md">
                {t(`home__audio_status__${isActive ? "on" : "off"}_title`)}
              </Text>
              {delay !== "" && <Text className="text-background-300 text-sm">{delay}</Text>}
            </View>
            <Touchable
              className="h-8 w-8 items-center justify-center rounded-lg"
              onPress={() => showKeepActiveModeSheet()}
            >
              <AppIconSet.SettingsIcon size={20} className="text-background-0" />
            </Touchable>
          </View>
        </Animated.View>
      </View>
    </Modal>
  );
}
