import { useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import { Animated, KeyboardAvoidingView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { reportFailure } from "../../../../foundation/errorReporting";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { ConfirmDialog } from "../../../../ui/overlays/ConfirmDialog";
import { DismissArea } from "../../../../ui/overlays/DismissArea";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { FLOATING_SHADOW } from "../../../../ui/theme/shadow";
import type { RootStackParams } from "../../shell/navigation/RootStackParams";
import { FeedbackField } from "./FeedbackField";
import { getFeedbackErrorMessage } from "./getFeedbackErrorMessage";
import { sendFeedback } from "./sendFeedback";
import { useSheetDrag } from "./useSheetDrag";

const TOP_GAP = 20;

interface Props {
  route: { params: RootStackParams["Feedback"] };
}

/** Sheet in which the user reports a problem with a dictation. It opens on top of the history. */
export function FeedbackPage({ route }: Props) {
  const { history } = route.params;
  const { t } = useTranslation();
  const { top, bottom } = useSafeAreaInsets();
  const [text, setText] = useState("");
  const [isSent, setSent] = useState(false);
  const goBack = useGoBackOnce();
  const { offset, backdropOpacity, handlers } = useSheetDrag(goBack);
  const { isBusy, run: send } = useBusyGuard(async () => {
    try {
      const result = await sendFeedback(history, text);
      if (result.success) setSent(true);
      else GlobalToast.error(result.message || "Submission failed");
    } catch (error) {
      reportFailure("Feedback could not be sent:", error);
      GlobalToast.error(getFeedbackErrorMessage(error));
    }
  });
  const isEmpty = text.trim() === "";
  return (
    <>
      {!IS_IOS && (
        <Animated.View style={[StyleSheet.absoluteFill, { opacity: backdropOpacity }]}>
          <DismissArea className="flex-1 bg-primary-main" onPress={goBack} />
        </Animated.View>
      )}
      <KeyboardAvoidingView
        behavior="padding"
        pointerEvents="box-none"
        className="flex-1"
        style={{ paddingTop: top + TOP_GAP }}
      >
        <Animated.View style={{ flex: 1, transform: [{ translateY: offset }] }}>
          <View
            className="flex-1 rounded-t-3xl bg-background-main px-4"
            style={[!IS_IOS && FLOATING_SHADOW, { paddingBottom: bottom + 16 }]}
          >
            <View {...(IS_IOS ? {} : handlers)} testID="feedback-handle" className="touch-none">
              <View className="items-center pt-2">
                <View className="h-1 w-10 rounded-full bg-background-300" />
              </View>
              <View className="h-11 items-center justify-center">
                <Text role="heading" className="font-semibold text-lg text-typography-primary">
                  {t("feedback__title")}
                </Text>
              </View>
            </View>
            <FeedbackField row={history} text={text} setText={setText} />
            <Button
              disabled={isEmpty || isBusy}
              className={mergeClasses(
                "mt-4 h-12 rounded-full",
                isEmpty && "bg-primary-disable opacity-100",
              )}
              onPress={() => fireAndForget(send())}
            >
              <ButtonText
                isBusy={isBusy}
                className={mergeClasses(isEmpty && "text-typography-disable")}
              >
                {t("feedback__button__send")}
              </ButtonText>
            </Button>
          </View>
        </Animated.View>
      </KeyboardAvoidingView>
      <ConfirmDialog
        isOpen={isSent}
        title={t("feedback__alert__success_title")}
        message={t("feedback__alert__success_message")}
        confirmText={t("feedback__alert__success_ok")}
        hideCancelButton
        onConfirm={() => {}}
        onClose={() => {
          setSent(false);
          goBack();
        }}
      />
    </>
  );
}

/**
 * Returns a function that closes the sheet. Only the first call has an effect. Otherwise, a double
 * tap would also close the screen below.
 */
function useGoBackOnce(): () => void {
  const navigation = useNavigation();
  const hasLeftRef = useRef(false);
  return () => {
    if (hasLeftRef.current) return;
    hasLeftRef.current = true;
    navigation.goBack();
  };
}

function useBusyGuard(action: () => Promise<void>) {
  const [isBusy, setBusy] = useState(false);
  const isRunningRef = useRef(false);
  const run = async () => {
    if (isRunningRef.current) return;
    isRunningRef.current = true;
    setBusy(true);
    await action();
    isRunningRef.current = false;
    setBusy(false);
  };
  return { isBusy, run };
}
