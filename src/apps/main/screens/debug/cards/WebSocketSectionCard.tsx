import { useState } from "react";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../../foundation/settings/appSettingsState";
import { DebugCard } from "../DebugCard";
import { DebugEditDialog } from "../DebugEditDialog";

/**
 * Setting for the maximum number of audio clips that a dictation may send before the server has
 * acknowledged them.
 */
export function WebSocketSectionCard() {
  const maxQueueSize = useAppSettingsState((state) => state.websocketMaxQueueSize);
  const [isOpen, setIsOpen] = useState(false);
  const saveMaxQueueSize = async (text: string) => {
    const websocketMaxQueueSize = Number.parseInt(text, 10);
    if (websocketMaxQueueSize > 0) {
      await appSettingsActions.updateAppSettings({ websocketMaxQueueSize });
    }
    return true;
  };
  return (
    <>
      <DebugCard
        title="Websocket"
        items={[
          { title: "Max queue size", extra: `${maxQueueSize}`, onPress: () => setIsOpen(true) },
        ]}
      />
      <DebugEditDialog
        title="Set max queue size"
        keyboardType="numeric"
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        onConfirm={saveMaxQueueSize}
      />
    </>
  );
}
