import { expect, it, vi } from "vitest";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";

const loadModules = async () => ({
  ...(await import("./rsaCryptoService")),
  ...(await import("./requestService")),
  ...(await import("../account/userInfoService")),
});

const REPORT = { event_key: "onboarding_step_viewed", data: { locale: "日本語" } };

it("encrypts telemetry with a built-in key until the server's public key is known", async () => {
  const { phone, server, auth } = await openSignedInPhone();
  const app = await phone.loadInApp("main", loadModules);
  const getReceivedReports = () =>
    server.control.getLog().map(({ body }) => (body as { info?: unknown }).info);
  const sendReport = (info: unknown) =>
    app.requestService.fetch("/app/metrics_mp", { method: "POST", params: { info } });

  const consoleError = vi.spyOn(console, "error").mockReturnValue();
  const encryptedReport = await app.rsaEncryptValue(REPORT, { context: "test" });
  expect(encryptedReport).toEqual(expect.any(String));
  await expect.poll(getReceivedReports).toEqual([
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
  consoleError.mockRestore();
  await sendReport(encryptedReport);
  expect(getReceivedReports().at(-1)).toEqual(REPORT);

  await app.userInfoService.fetchUserInfo();
  const envelope = await app.rsaEncryptValue(REPORT);
  expect(app.isEncryptedEnvelope(envelope)).toBe(true);
  expect(await app.rsaEncryptValue(envelope)).toBe(envelope);
  await sendReport(envelope);
  expect(getReceivedReports().at(-1)).toEqual(REPORT);
});
