import { useState } from "react";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../../foundation/settings/appSettingsState";
import { DebugCard } from "../DebugCard";
import { DebugEditDialog } from "../DebugEditDialog";

/** How many clips of a dictation may be on their way at once. */
export function WebSocketSectionCard() {
  const size = useAppSettingsState((state) => state.websocketMaxQueueSize);
  const [isOpen, setIsOpen] = useState(false);
  const save = async (text: string) => {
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
        items={[{ title: "Max queue size", extra: `${size}`, onPress: () => setIsOpen(true) }]}
      />
      <DebugEditDialog
        title="Set max queue size"
        keyboardType="numeric"
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        onConfirm={save}
      />
    </>
  );
}
