import { expect, it, vi } from "vitest";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./rsaCryptoService")),
  ...(await import("./requestService")),
  ...(await import("../account/userInfoService")),
});

const REPORT = { event_key: "onboarding_step_viewed", data: { locale: "日本語" } };

it("seals reports under the server's key, and until that is known under the app's own", async () => {
  const { phone, server, auth } = await signedInPhone();
  const app = await phone.run("main", load);
  const arrived = () => server.control.log().map(({ body }) => (body as { info?: unknown }).info);
  const send = (info: unknown) =>
    app.requestService.fetch("/app/metrics_mp", { method: "POST", params: { info } });

  const complaint = vi.spyOn(console, "error").mockReturnValue();
  const text = await app.rsaEncryptValue(REPORT, { context: "test" });
  expect(text).toEqual(expect.any(String));
  await expect.poll(arrived).toEqual([
    {
      event_key: "error_monitoring_rsa_encryption_failed",
      client_user_id: auth.user_id,
      data: {
        reason: "missing_public_key",
        context: "test",
        fallback_enabled: true,
        fallback_used: true,
        has_public_key: false,
      },
    },
  ]);
  complaint.mockRestore();
  await send(text);
  expect(arrived().at(-1)).toEqual(REPORT);

  await app.userInfoService.fetchUserInfo();
  const envelope = await app.rsaEncryptValue(REPORT);
  expect(app.isEncryptedEnvelope(envelope)).toBe(true);
  expect(await app.rsaEncryptValue(envelope)).toBe(envelope);
  await send(envelope);
  expect(arrived().at(-1)).toEqual(REPORT);
});
