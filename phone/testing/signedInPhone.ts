import { onTestFinished } from "vitest";
import { startTalvoranServer, type TalvoranServer } from "../../server/startTalvoranServer";
import type { StoredValues } from "../../src/foundation/native/stored/StoredValues";
import type { SettingsChange } from "../contract";
import { TestPhone } from "./phone";

export interface SignedInPhone<Phone> {
  phone: Phone;
  server: TalvoranServer;
  /** What the sign-in link brought. */
  auth: ReturnType<TalvoranServer["signIn"]>;
}

/** A phone whose apps are signed in to a server of the test's own. */
export async function signedInPhone(settings?: SettingsChange): Promise<SignedInPhone<TestPhone>> {
  return signIn(new TestPhone(settings));
}

export async function signIn<Phone extends TestPhone>(phone: Phone): Promise<SignedInPhone<Phone>> {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  const auth = server.signIn({ email: "ada@example.com" });
  const { user_id, email } = auth;
  const stored: Partial<StoredValues["shared"]> = {
    TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url,
    userInfo: { auth: { ...auth }, user_id, email },
  };
  await phone.own.call("StorageModule", "set", ["shared", stored]);
  return { phone, server, auth };
}
