import { joinPath } from "../../../../foundation/files/paths";
import { FileShareModule } from "../../../../foundation/native/FileShareModule";
import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { requireModule } from "../../../../foundation/native/requireModule";
import { t } from "../../../../i18n/i18n";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import { findAudioFile } from "../../../../services/audio/files/findAudioFile";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";

export const hasShareableAudioFile = async (path: string) => (await findAudioFile(path)) !== null;

/**
 * Shares a copy of a recording with the date in its filename. The copy is created in the
 * recording's folder, so it is deleted together with the recording.
 */
export async function shareAudioFile({ id }: VoiceHistoryModel): Promise<void> {
  const row = await voiceHistoryActions.getHistoryItem(id);
  const audioFile = row?.audio_local_path && (await findAudioFile(row.audio_local_path));
  if (!audioFile) {
    GlobalToast.error(t("messages__error__no_audio_file"));
    return;
  }
  const folder = audioCacheService.getAudioDirPath(audioFile.path);
  const timestamp = formatShareAudioTimestamp(getHistoryRecordDate(row));
  const targetPath = joinPath(folder, `Talvoran-audio-${timestamp}.${audioFile.kind}`);
  if (await FileSystemModule.exists(targetPath))
    await FileSystemModule.remove(targetPath).catch(() => {});
  await FileSystemModule.copy(audioFile.path, targetPath);
  await requireModule(FileShareModule, "FileShareModule").share({
    title: "Share audio",
    path: targetPath,
  });
}

type DatedRow = Pick<VoiceHistoryModel, "created_at" | "updated_at" | "audio_context">;

export function getHistoryRecordDate({ created_at, updated_at, audio_context }: DatedRow): Date {
  const capturedAt = audio_context?.context_metadata?.capture_timestamp;
  for (const time of [created_at, updated_at, capturedAt]) {
    const date = time ? new Date(time) : undefined;
    if (date?.getTime()) return date;
  }
  return new Date();
}

/** Formats a date like "2026-12-17-093005". */
export function formatShareAudioTimestamp(date: Date): string {
  const pad = (value: number, length = 2) => String(value).padStart(length, "0");
  const dateParts = [pad(date.getFullYear(), 4), pad(date.getMonth() + 1), pad(date.getDate())];
  const timeParts = [date.getHours(), date.getMinutes(), date.getSeconds()].map((part) =>
    pad(part),
  );
  return `${dateParts.join("-")}-${timeParts.join("")}`;
}
