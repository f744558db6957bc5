import { expect, test } from "vitest";
import { parseDeepLink } from "./parseDeepLink";

test.each([
  ["talvoran://", ["Main"], {}],
  ["talvoran://main/home?a=1", ["Main", "Home"], { a: "1" }],
  ["talvoran:///keyboard-settings/", ["KeyboardSettings"], {}],
  ["talvoran://login?a=1&a=2&b&&c=x%3Dy=z", ["Login"], { a: "2", b: "", c: "x=y=z" }],
  ["talvoran://login?name=J%C3%BCrgen+K%2B#end", ["Login"], { name: "Jürgen K+" }],
  ["talvoran://login?a=100%&b=%C3&c=%zz%41", ["Login"], { a: "100%", b: "%C3", c: "%zzA" }],
  ["talvoran://login?__proto__=1", ["Login"], Object.fromEntries([["__proto__", "1"]])],
  ["talvoran://login?url=https://x.example/?q", ["Login"], { url: "https://x.example/?q" }],
])("parses the screens and parameters in %s", (link, routeNames, params) => {
  const { mainPath, subPaths, params: parsedParams } = parseDeepLink(link);
  expect([mainPath, ...subPaths]).toEqual(routeNames);
  expect(Object.entries(parsedParams)).toEqual(Object.entries(params));
});
