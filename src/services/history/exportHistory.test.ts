import { expect, it } from "vitest";
import { filesWith } from "../../../phone/testing/filesWith";
import { signedInPhone } from "../../../phone/testing/signedInPhone";
import { Sqlite } from "../../../server/Sqlite";

it("exports the signed-in user's dictations and no trace of anyone else's", async () => {
  const { phone, auth } = await signedInPhone();
  const { exportHistory, deleteTextCopies, voiceHistoryService } = await phone.run(
    "main",
    async () => ({
      ...(await import("./exportHistory")),
      ...(await import("./deleteTextCopies")),
      ...(await import("./voiceHistoryService")),
    }),
  );
  for (const user_id of [auth.user_id, "grace", "", null]) {
    await voiceHistoryService.addHistory({ user_id, refined_text: `said by ${user_id}` });
  }
  const path = await exportHistory();
  const copy = new Sqlite(path, { readonly: true });
  const rows = copy.prepare("SELECT refined_text FROM VoiceHistoryTable").all();
  copy.close();
  expect(rows).toEqual([{ refined_text: `said by ${auth.user_id}` }]);
  expect(filesWith(phone.folder, "said by grace")).not.toContain(path);
  expect(await voiceHistoryService.repository.getAll()).toHaveLength(4);

  await deleteTextCopies();
  expect(filesWith(phone.folder, "said by")).toHaveLength(1);
});
