import type { ComponentProps, ReactNode } from "react";
import { View, type ViewProps } from "react-native";
import { CustomSpinner } from "../controls/CustomSpinner";
import { TextOrView } from "../controls/TextOrView";
import type { TouchableProps } from "../controls/Touchable";
import { createOverlayStore } from "./createOverlayStore";

export interface FeedbackConfig {
  render?(feedback: FeedbackHandle): ReactNode;
  /**
   * Props for the backdrop. If `disabled` is true, the user can't close the message by tapping the
   * backdrop or pressing the Back button.
   */
  backdropProps?: TouchableProps;
  containerProps?: ViewProps;
}

export type FeedbackHandle = Pick<typeof feedbackStore, "show" | "close">;

/** State of the message. Only `FeedbackHost` uses it directly. Other code uses `GlobalFeedback`. */
export const feedbackStore = createOverlayStore<FeedbackConfig>();

/**
 * Message in the centre of the main app's screen. Any code can open it. If it is already open, the
 * new content replaces the current content.
 */
export const GlobalFeedback = {
  show: feedbackStore.show,
  close: feedbackStore.close,

  /**
   * Shows a spinner that the user can't close. Call `close` when the operation has ended. If `text`
   * is empty, only the spinner is displayed.
   */
  loading(text?: ReactNode, config?: FeedbackConfig): void {
    feedbackStore.show({
      render: () => <LoadingIndicator>{text ?? "Loading..."}</LoadingIndicator>,
      ...config,
      backdropProps: { disabled: true, ...config?.backdropProps },
    });
  },
};

function LoadingIndicator({ children }: Pick<ComponentProps<typeof TextOrView>, "children">) {
  return (
    <View className="items-center gap-2">
      <CustomSpinner size={40} color="light" />
      <TextOrView className="text-center text-md text-typography-0/80 leading-md">
        {children}
      </TextOrView>
    </View>
  );
}
