import { useRef } from "react";
import { reportFailure } from "../../../../../foundation/errorReporting";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { adjustActions } from "../../../../../services/account/attribution/adjustActions";
import { GlobalFeedback } from "../../../../../ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../../../../ui/overlays/GlobalToast";
import { DebugCard } from "../DebugCard";

export function AdjustSectionCard() {
  const isSending = useRef(false);
  const sendRegisterEvent = async () => {
    if (isSending.current) return;
    isSending.current = true;
    GlobalFeedback.loading("Sending...");
    try {
      await adjustActions.trackAdjustRegister();
      GlobalToast.success("Adjust register event sent");
    } catch (error) {
      reportFailure("Adjust track register failed", error);
      GlobalToast.error("Adjust register event failed");
    } finally {
      GlobalFeedback.close();
      isSending.current = false;
    }
  };
  return (
    <DebugCard
      title="Adjust"
      items={[{ title: "Track register event", onPress: () => fireAndForget(sendRegisterEvent()) }]}
    />
  );
}
