import { expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/TestPhone";

test("opens web pages in an in-app browser", async () => {
  const phone = new TestPhone();
  const { browserViewService } = await phone.loadInApp(
    "main",
    () => import("./browserViewService"),
  );
  const log = vi.spyOn(console, "error").mockImplementation(() => {});

  browserViewService.show({ url: "https://a.example/terms", fromBottom: true });
  browserViewService.show({
    url: "https://a.example/login",
    barTintColor: "#123456",
    useAuth: true,
  });
  browserViewService.show({ url: "javascript:alert(1)" });
  browserViewService.dismiss();
  await vi.waitFor(() => expect(log).toHaveBeenCalledOnce());
  expect(log).toHaveBeenCalledWith("Failed to open InAppBrowser:", expect.any(Error));
  log.mockRestore();

  await vi.waitFor(() => expect(phone.main.webPage).toBeNull());
  const openCalls = phone.getLogEntries().filter(({ name }) => name === "InAppBrowserModule.open");
  expect(openCalls.slice(0, 2).map(({ detail }) => detail)).toEqual([
    [
      {
        url: "https://a.example/terms",
        toolbarColor: "#FFFFFF",
        showTitle: true,
        hideAddressBar: true,
        shareAction: true,
      },
    ],
    [
      {
        url: "https://a.example/login",
        toolbarColor: "#123456",
        showTitle: true,
        hideAddressBar: false,
        shareAction: false,
      },
    ],
  ]);
});
