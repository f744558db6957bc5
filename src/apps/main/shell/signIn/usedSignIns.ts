import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const digest = ({ refresh_token = "" }: Partial<AuthInfo>) =>
  bytesToHex(sha256(utf8ToBytes(refresh_token)));

const read = async () => (await localStorageService.getItem("used-sign-ins")) ?? [];

/** Which credentials have signed somebody in on this phone, without keeping them. */
export const usedSignIns = {
  async has(link: Partial<AuthInfo>): Promise<boolean> {
    return (await read()).includes(digest(link));
  },

  async add(auth: AuthInfo): Promise<void> {
    const used = new Set(await read()).add(digest(auth));
    await localStorageService.setItem("used-sign-ins", [...used]);
  },
};
