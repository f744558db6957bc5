import { FileSystemModule } from "../../../../../foundation/native/FileSystemModule";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { audioCacheService } from "../../../../../services/audio/files/audioCacheService";
import { Button } from "../../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../../ui/controls/Text";
import { GlobalActionSheet } from "../../../../../ui/overlays/GlobalActionSheet";
import { GlobalFeedback } from "../../../../../ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../../../../ui/overlays/GlobalToast";
import { shareAudioFile } from "../../history/shareAudioFile";
import { DebugCard } from "../DebugCard";
import { formatMegabytes } from "../fileSize";
import {
  findNewestRecording,
  type GenerationProgress,
  generateRecordings,
} from "../generateRecordings";
import { useLoadableNumber } from "../useLoadableNumber";

const SAMPLE_RATES = [16_000, 32_000, 48_000];
const formatGigabytes = (bytes: number) => `${(bytes / 1024 ** 3).toFixed(2)}GB`;
const LONG_TOAST_OPTIONS = { duration: 5000 };

/**
 * Shares the newest recording from the user's history. Doesn't search the recordings folder,
 * because it may also contain recordings of other users.
 */
async function shareNewestRecording(): Promise<unknown> {
  const row = await findNewestRecording(20);
  return row ? shareAudioFile(row) : GlobalToast.error("No history or audio file found");
}

async function deleteNewestRecording(): Promise<unknown> {
  const row = await findNewestRecording(20);
  if (!row?.audio_local_path) return GlobalToast.error("No history or audio file found");
  const basePath = row.audio_local_path.replace(/\.(ogg|wav)$/, "");
  let deletedCount = 0;
  for (const path of [`${basePath}.ogg`, `${basePath}.wav`]) {
    if (!(await FileSystemModule.exists(path))) continue;
    await FileSystemModule.remove(path);
    deletedCount++;
  }
  if (deletedCount === 0) return GlobalToast.error("Audio file does not exist");
  return GlobalToast.success(`Deleted local audio files: ${deletedCount}`);
}

async function generateTestRecordings(): Promise<unknown> {
  const row = await findNewestRecording(1);
  if (!row?.audio_local_path) return GlobalToast.error("No history or audio file found");
  if (!(await FileSystemModule.exists(row.audio_local_path))) {
    return GlobalToast.error("Audio file does not exist");
  }
  const abortController = new AbortController();
  const { copiedCount, bytes } = await generateRecordings(row, abortController.signal, (progress) =>
    GlobalFeedback.loading(
      <GenerationProgressMessage {...progress} onCancel={() => abortController.abort()} />,
    ),
  );
  return GlobalToast.success(
    `Successfully created ${copiedCount} copies, totaling approximately ${formatGigabytes(bytes)}`,
    LONG_TOAST_OPTIONS,
  );
}

function GenerationProgressMessage({
  copiedCount,
  totalCount,
  bytes,
  onCancel,
}: GenerationProgress & { onCancel(): void }) {
  const percentage = copiedCount === 0 ? "0" : ((copiedCount / totalCount) * 100).toFixed(1);
  return (
    <>
      <Text className="text-center text-md text-typography-0/80 leading-md">
        {`开始生成测试数据 ${formatGigabytes(bytes)}\n进度: ${percentage}% (${copiedCount}/${totalCount})`}
      </Text>
      <Button variant="outline" onPress={onCancel}>
        <ButtonText className="text-typography-0">Cancel</ButtonText>
      </Button>
    </>
  );
}

/**
 * Runs the action while a loading indicator blocks the screen. If the action fails, displays the
 * error.
 */
async function runWithLoadingOverlay(
  action: () => Promise<unknown>,
  errorPrefix: string,
): Promise<void> {
  GlobalFeedback.loading();
  try {
    await action();
  } catch (error) {
    GlobalToast.error(
      `${errorPrefix}: ${error instanceof Error ? error.message : error}`,
      LONG_TOAST_OPTIONS,
    );
  } finally {
    GlobalFeedback.close();
  }
}

export function AudioFileSectionCard() {
  const settings = useAppSettingsState();
  const [cacheSize, reloadCacheSize] = useLoadableNumber((signal) =>
    audioCacheService.getAllAudioCacheSize({ signal }),
  );
  const showSampleRateOptions = () =>
    GlobalActionSheet.showOptions({
      title: "Set audio sample rate",
      options: SAMPLE_RATES.map((audioSampleRate) => ({
        text: `${audioSampleRate}`,
        checked: audioSampleRate === settings.audioSampleRate,
        onPress: () => fireAndForget(appSettingsActions.updateAppSettings({ audioSampleRate })),
      })),
    });
  return (
    <DebugCard
      title={`Audio file (${formatMegabytes(cacheSize)})`}
      items={[
        {
          title: "Share audio",
          onPress: () => fireAndForget(shareNewestRecording()),
        },
        {
          title: "Generator test record",
          onPress: () =>
            fireAndForget(runWithLoadingOverlay(generateTestRecordings, "Create failed")),
        },
        {
          title: "Delete latest local audio",
          onPress: () =>
            fireAndForget(
              runWithLoadingOverlay(deleteNewestRecording, "Delete failed").then(reloadCacheSize),
            ),
        },
        {
          title: "Audio sample rate",
          extra: `${settings.audioSampleRate}`,
          onPress: showSampleRateOptions,
        },
        { title: "Audio bit rate", extra: `${settings.audioBitRate}` },
        { title: "Audio chunk duration", extra: `${settings.audioChunkDuration}s` },
        { title: "Enable audio chunk opus", extra: `${settings.enableAudioChunkOpus}` },
      ]}
    />
  );
}
