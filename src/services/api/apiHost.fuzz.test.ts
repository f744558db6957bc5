import fc from "fast-check";
import { expect, vi } from "vitest";
import { fuzz } from "../../../phone/testing/fuzz";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";

vi.mock("../../foundation/configConstants", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  TALVORAN_BUILD_ENV: "prod",
  TALVORAN_API_HOST: "https://api.talvoran.example",
}));

const PRODUCTION_DOMAINS = ["talvoran.example", "morvex.example"];
const URL_PARTS = [
  ...["https://", "http://", "HTTPS://", "//", "https:\\\\", "ftp://", "javascript:"],
  ...["evil.example", "127.0.0.1", "[::1]", "api", "test", "evil", "xn--e1a4c"],
  ...[".", "..", "-", "@", ":", "/", "\\", "?", "#", "%2e", "%00", "\n", "\t", " ", "。", ":443"],
  ...["talvoran.example", "morvex.example", "Talvoran.Example", "talvoran", "example"],
];
const labelArbitrary = fc.stringMatching(/^[a-z\d]{1,8}$/);
const hostArbitrary = fc.oneof(
  fc.string({ unit: "binary" }),
  fc.array(fc.constantFrom(...URL_PARTS), { maxLength: 8 }).map((parts) => parts.join("")),
  // Insert an additional part into an allowed URL.
  fc
    .tuple(
      labelArbitrary,
      fc.constantFrom(...PRODUCTION_DOMAINS),
      fc.constantFrom(...URL_PARTS),
      fc.nat(40),
    )
    .map(([name, domain, part, offset]) => {
      const url = `https://${name}.${domain}`;
      return url.slice(0, offset) + part + url.slice(offset);
    }),
  fc
    .tuple(labelArbitrary, fc.constantFrom(...PRODUCTION_DOMAINS))
    .map(([name, domain]) => `https://${name}.${domain}`),
);

fuzz(
  "a production build connects only to production domains, regardless of the stored API host",
  { fullRuns: 50_000, quickRuns: 500 },
  async () => {
    const { phone } = await openSignedInPhone();
    const app = await phone.loadInApp("keyboard", async () => ({
      ...(await import("./apiHost")),
      ...(await import("../voice/socket/getTalvoranWebSocketUrl")),
      ...(await import("../../foundation/storage/sharedStorageService")),
    }));
    return fc.asyncProperty(hostArbitrary, async (host) => {
      await app.sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
      const urls = [
        `${await app.getTalvoranAPIHost()}/user/get_user_info`,
        await app.getTalvoranWebSocketUrl({ apiPath: "/rt_voice_flow" }, 0),
      ];
      for (const [index, url] of urls.entries()) {
        // Skip invalid URLs, because no connection can be made to them.
        if (!URL.canParse(url)) continue;
        const { protocol, username, hostname } = new URL(url);
        expect([protocol, username]).toEqual([index === 0 ? "https:" : "wss:", ""]);
        expect(PRODUCTION_DOMAINS.some((domain) => `.${hostname}`.endsWith(`.${domain}`))).toBe(
          true,
        );
      }
    });
  },
);
