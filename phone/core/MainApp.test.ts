import { expect, it } from "vitest";
import { TestPhone } from "../testing/phone";

it("tells an app the link that opened it, and later ones as they come", async () => {
  const phone = new TestPhone();
  const { Linking } = await phone.run("main", () => import("react-native"));
  phone.main.start(["talvoran"]);
  const later: string[] = [];
  Linking.addEventListener("url", ({ url }) => later.push(url));
  phone.open("talvoran://main/home");
  expect(await Linking.getInitialURL()).toBeNull();

  phone.main.close();
  expect(phone.front).toBe("home");
  phone.open("talvoran://main/history");
  phone.open("talvoran://main/settings");
  expect(phone.front).toBe("main");
  expect(await Linking.getInitialURL()).toBe("talvoran://main/history");
  expect(later).toEqual(["talvoran://main/home", "talvoran://main/settings"]);
  const roots = phone.log().filter(({ name }) => /mountRoot/i.test(name));
  expect(roots.map(({ name }) => name)).toEqual(["mountRoot", "unmountRoot", "mountRoot"]);
});
