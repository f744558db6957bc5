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
import { type Generated, generateRecordings, newestRecording } from "../generateRecordings";
import { inMegabytes } from "../sizes";
import { useFigure } from "../useFigure";

const SAMPLE_RATES = [16_000, 32_000, 48_000];
const inGigabytes = (bytes: number) => `${(bytes / 1024 ** 3).toFixed(2)}GB`;
const LONG = { duration: 5000 };

/** The user's own: the phone may also hold recordings of others. */
async function shareNewest(): Promise<unknown> {
  const row = await newestRecording(20);
  return row ? shareAudioFile(row) : GlobalToast.error("No history or audio file found");
}

async function deleteNewest(): Promise<unknown> {
  const row = await newestRecording(20);
  if (!row?.audio_local_path) return GlobalToast.error("No history or audio file found");
  const base = row.audio_local_path.replace(/\.(ogg|wav)$/, "");
  let count = 0;
  for (const path of [`${base}.ogg`, `${base}.wav`]) {
    if (!(await FileSystemModule.exists(path))) continue;
    await FileSystemModule.remove(path);
    count++;
  }
  if (count === 0) return GlobalToast.error("Audio file does not exist");
  return GlobalToast.success(`Deleted local audio files: ${count}`);
}

async function generate(): Promise<unknown> {
  const row = await newestRecording(1);
  if (!row?.audio_local_path) return GlobalToast.error("No history or audio file found");
  if (!(await FileSystemModule.exists(row.audio_local_path))) {
    return GlobalToast.error("Audio file does not exist");
  }
  const work = new AbortController();
  const { done, bytes } = await generateRecordings(row, work.signal, (generated) =>
    GlobalFeedback.loading(<Progress {...generated} cancel={() => work.abort()} />),
  );
  return GlobalToast.success(
    `Successfully created ${done} copies, totaling approximately ${inGigabytes(bytes)}`,
    LONG,
  );
}

function Progress({ done, count, bytes, cancel }: Generated & { cancel(): void }) {
  const share = done === 0 ? "0" : ((done / count) * 100).toFixed(1);
  return (
    <>
      <Text className="text-center text-md text-typography-0/80 leading-md">
        {`开始生成测试数据 ${inGigabytes(bytes)}\n进度: ${share}% (${done}/${count})`}
      </Text>
      <Button variant="outline" onPress={cancel}>
        <ButtonText className="text-typography-0">Cancel</ButtonText>
      </Button>
    </>
  );
}

/** Nothing else can be started meanwhile. */
async function blocking(work: () => Promise<unknown>, failure: string): Promise<void> {
  GlobalFeedback.loading();
  try {
    await work();
  } catch (error) {
    GlobalToast.error(`${failure}: ${error instanceof Error ? error.message : error}`, LONG);
  } finally {
    GlobalFeedback.close();
  }
}

export function AudioFileSectionCard() {
  const settings = useAppSettingsState();
  const [size, refresh] = useFigure((signal) => audioCacheService.getAllAudioCacheSize({ signal }));
  const chooseRate = () =>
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
      title={`Audio file (${inMegabytes(size)})`}
      items={[
        {
          title: "Share audio",
          onPress: () => fireAndForget(shareNewest()),
        },
        {
          title: "Generator test record",
          onPress: () => fireAndForget(blocking(generate, "Create failed")),
        },
        {
          title: "Delete latest local audio",
          onPress: () => fireAndForget(blocking(deleteNewest, "Delete failed").then(refresh)),
        },
        {
          title: "Audio sample rate",
          extra: `${settings.audioSampleRate}`,
          onPress: chooseRate,
        },
        { title: "Audio bit rate", extra: `${settings.audioBitRate}` },
        { title: "Audio chunk duration", extra: `${settings.audioChunkDuration}s` },
        { title: "Enable audio chunk opus", extra: `${settings.enableAudioChunkOpus}` },
      ]}
    />
  );
}
