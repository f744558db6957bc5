import { onTestFinished } from "vitest";
import { startTalvoranServer, type TalvoranServer } from "../../server/startTalvoranServer";
import type { StoredValues } from "../../src/foundation/native/stored/StoredValues";
import type { SettingsChange } from "../contract";
import { TestPhone } from "./TestPhone";

export interface SignedInPhone<Phone> {
  phone: Phone;
  server: TalvoranServer;
  /** The signed-in user's credentials, as issued by the server. */
  auth: ReturnType<TalvoranServer["signIn"]>;
}

/**
 * Creates a simulated phone whose apps are signed in. Each test gets its own development server.
 */
export async function openSignedInPhone(
  settings?: SettingsChange,
): Promise<SignedInPhone<TestPhone>> {
  return signInPhone(new TestPhone(settings));
}

export async function signInPhone<Phone extends TestPhone>(
  phone: Phone,
): Promise<SignedInPhone<Phone>> {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  const auth = server.signIn({ email: "ada@example.com" });
  const { user_id, email } = auth;
  const storedValues: Partial<StoredValues["shared"]> = {
    TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url,
    userInfo: { auth: { ...auth }, user_id, email },
  };
  await phone.backendModules.call("StorageModule", "set", ["shared", storedValues]);
  return { phone, server, auth };
}
