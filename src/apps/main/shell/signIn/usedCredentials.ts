import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import type { AuthInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const hashRefreshToken = ({ refresh_token = "" }: Partial<AuthInfo>) =>
  bytesToHex(sha256(utf8ToBytes(refresh_token)));

const readTokenHashes = async () => (await localStorageService.getItem("used-sign-ins")) ?? [];

/**
 * Credentials that have already been used to sign in on this device. Only their hashes are stored.
 */
export const usedCredentials = {
  async has(auth: Partial<AuthInfo>): Promise<boolean> {
    return (await readTokenHashes()).includes(hashRefreshToken(auth));
  },

  async add(auth: AuthInfo): Promise<void> {
    const tokenHashes = new Set(await readTokenHashes()).add(hashRefreshToken(auth));
    await localStorageService.setItem("used-sign-ins", [...tokenHashes]);
  },
};
