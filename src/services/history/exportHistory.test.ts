import { expect, it } from "vitest";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";
import { Sqlite } from "../../../server/Sqlite";

it("exports only the signed-in user's dictations", async () => {
  const { phone, auth } = await openSignedInPhone();
  const { exportHistory, deleteDictatedTextCopies, voiceHistoryService } = await phone.loadInApp(
    "main",
    async () => ({
      ...(await import("./exportHistory")),
      ...(await import("./deleteDictatedTextCopies")),
      ...(await import("./voiceHistoryService")),
    }),
  );
  for (const user_id of [auth.user_id, "grace", "", null]) {
    await voiceHistoryService.addHistory({ user_id, refined_text: `said by ${user_id}` });
  }
  const path = await exportHistory();
  const exportedDatabase = new Sqlite(path, { readonly: true });
  const rows = exportedDatabase.prepare("SELECT refined_text FROM VoiceHistoryTable").all();
  exportedDatabase.close();
  expect(rows).toEqual([{ refined_text: `said by ${auth.user_id}` }]);
  expect(findFilesContaining(phone.folder, "said by grace")).not.toContain(path);
  expect(await voiceHistoryService.repository.getAll()).toHaveLength(4);

  await deleteDictatedTextCopies();
  expect(findFilesContaining(phone.folder, "said by")).toHaveLength(1);
});
