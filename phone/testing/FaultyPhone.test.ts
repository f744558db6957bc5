import { expect, it } from "vitest";
import { FaultyPhone } from "./FaultyPhone";

it("waitForAllResponses does not wait for a network request that has failed", async () => {
  const phone = new FaultyPhone();
  const { call } = phone.connect("main");
  phone.getFault = () => ({ shouldFail: true });
  const request = { method: "GET", url: "http://127.0.0.1", headers: [], body: null };
  await expect(call("NetworkModule", "request", [1, request])).rejects.toThrow();
  await phone.waitForAllResponses();
});
