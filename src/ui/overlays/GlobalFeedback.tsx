import type { ComponentProps, ReactNode } from "react";
import { View, type ViewProps } from "react-native";
import { CustomSpinner } from "../controls/CustomSpinner";
import { TextOrView } from "../controls/TextOrView";
import type { TouchableProps } from "../controls/Touchable";
import { createOverlayStore } from "./createOverlayStore";

export interface FeedbackConfig {
  render?(feedback: FeedbackHandle): ReactNode;
  /** `disabled` lets no tap beside the box close it. */
  backdropProps?: TouchableProps;
  containerProps?: ViewProps;
}

export type FeedbackHandle = Pick<typeof feedbackStore, "show" | "close">;

/** For whoever draws the box; all others use `GlobalFeedback`. */
export const feedbackStore = createOverlayStore<FeedbackConfig>();

/** The main app's one box in the middle of everything. An open one takes new content in place. */
export const GlobalFeedback = {
  show: feedbackStore.show,
  close: feedbackStore.close,

  /** Until `close`. An empty text leaves the spinner alone. */
  loading(text: ReactNode = "Loading...", config?: FeedbackConfig): void {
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
