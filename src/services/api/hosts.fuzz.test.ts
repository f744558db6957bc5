import fc from "fast-check";
import { expect, vi } from "vitest";
import { fuzz } from "../../../phone/testing/fuzz";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

vi.mock("../../foundation/configConstants", async (load) => ({
  ...(await load<object>()),
  TALVORAN_BUILD_ENV: "prod",
  TALVORAN_API_HOST: "https://api.talvoran.example",
}));

const DOMAINS = ["talvoran.example", "morvex.example"];
const PARTS = [
  ...["https://", "http://", "HTTPS://", "//", "https:\\\\", "ftp://", "javascript:"],
  ...["evil.example", "127.0.0.1", "[::1]", "api", "test", "evil", "xn--e1a4c"],
  ...[".", "..", "-", "@", ":", "/", "\\", "?", "#", "%2e", "%00", "\n", "\t", " ", "。", ":443"],
  ...["talvoran.example", "morvex.example", "Talvoran.Example", "talvoran", "example"],
];
const label = fc.stringMatching(/^[a-z\d]{1,8}$/);
const host = fc.oneof(
  fc.string({ unit: "binary" }),
  fc.array(fc.constantFrom(...PARTS), { maxLength: 8 }).map((parts) => parts.join("")),
  // One part too many in an address that is accepted.
  fc
    .tuple(label, fc.constantFrom(...DOMAINS), fc.constantFrom(...PARTS), fc.nat(40))
    .map(([name, domain, part, at]) => {
      const address = `https://${name}.${domain}`;
      return address.slice(0, at) + part + address.slice(at);
    }),
  fc.tuple(label, fc.constantFrom(...DOMAINS)).map(([name, domain]) => `https://${name}.${domain}`),
);

fuzz(
  "a production build connects to production domains only, whatever host is stored",
  { all: 50_000, share: 500 },
  async () => {
    const { phone } = await signedInPhone();
    const app = await phone.run("keyboard", async () => ({
      ...(await import("./apiHost")),
      ...(await import("../voice/socket/getTalvoranWebSocketUrl")),
      ...(await import("../../foundation/storage/sharedStorageService")),
    }));
    return fc.asyncProperty(host, async (host) => {
      await app.sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
      const addresses = [
        `${await app.getTalvoranAPIHost()}/user/get_user_info`,
        await app.getTalvoranWebSocketUrl({ apiPath: "/rt_voice_flow" }, 0),
      ];
      for (const [index, address] of addresses.entries()) {
        // An invalid port, for example, leads to no connection.
        if (!URL.canParse(address)) continue;
        const { protocol, username, hostname } = new URL(address);
        expect([protocol, username]).toEqual([index === 0 ? "https:" : "wss:", ""]);
        expect(DOMAINS.some((domain) => `.${hostname}`.endsWith(`.${domain}`))).toBe(true);
      }
    });
  },
);
