import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { startTalvoranServer } from "../server/startTalvoranServer";
import { openPhone } from "./phone";
import { SILENT_ROOM, say } from "./say";

/** Two servers for the same accounts. */
async function startServers() {
  const folder = mkdtempSync(join(tmpdir(), "accounts-"));
  const servers = [await startTalvoranServer({ folder }), await startTalvoranServer({ folder })];
  onTestFinished(async () => {
    // One of them may be closed by then.
    for (const server of servers) await server.close().catch(() => {});
    rmSync(folder, { recursive: true, force: true });
  });
  return servers as [(typeof servers)[0], (typeof servers)[0]];
}

it("lets staff point the keyboard at another server, and send it a notice", async () => {
  const [first, second] = await startServers();
  const phone = await openPhone(SILENT_ROOM);
  const { link: _, ...auth } = first.signIn({ email: "ada@morvex.local" });
  await phone.page.evaluate(
    async ({ auth, url }) => {
      const { user_id, email } = auth;
      await window.phone.storage.set("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", url);
      await window.phone.storage.set("userInfo", { auth, user_id, email });
      window.phone.restart("keyboard");
      window.phone.show("main");
      window.phone.restart("main");
    },
    { auth, url: first.url },
  );
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  await seen("Account").tap();
  await seen("Debug").tap();

  const setHost = async (host: string) => {
    await seen("Custom host").tap();
    await phone.main.locator("input").last().fill(host);
    await seen("Save").tap();
    await seen("Cancel").waitFor({ state: "detached" });
  };
  await setHost(second.url);
  // Whatever is answered from here on, the other one has answered.
  await first.close();
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await say(phone, "thank you very much");
  await phone.tap(await phone.key("Tap again to finish"));
  await expect.poll(() => phone.text(), { timeout: 10_000 }).toBe("Thank you very much.");
  await phone.page.evaluate(() => window.phone.show("main"));
  await setHost("");
  await seen("http://127.0.0.1:4600").waitFor();

  await seen("Test important notification").tap();
  await seen("Preview").tap();
  await phone.keyboard.getByText("Update now", { exact: true }).tap();
  const opened = () => phone.page.evaluate(() => JSON.stringify(window.phone.log()));
  await expect.poll(opened).toContain("http://127.0.0.1:4600/downloads");
});
