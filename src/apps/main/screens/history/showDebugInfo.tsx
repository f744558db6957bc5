import { ScrollView } from "react-native";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { Text } from "../../../../ui/controls/Text";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";

/**
 * For staff: displays the server's debug info about a dictation. If there is none, displays the
 * context that the app sent to the server.
 */
export async function showDebugInfo({ id }: VoiceHistoryModel): Promise<void> {
  const row = await voiceHistoryActions.getHistoryItem(id);
  const visibleInfo = hasContent(row?.debug_info) ? row?.debug_info : row?.audio_context;
  GlobalActionSheet.show({
    render: () => (
      <ScrollView style={{ height: 500 }}>
        <Text selectable className="text-sm text-typography-primary leading-md">
          {JSON.stringify(visibleInfo ?? {}, null, 2)}
        </Text>
      </ScrollView>
    ),
  });
}

const hasContent = (info: object | null | undefined) => Object.keys(info ?? {}).length > 0;
