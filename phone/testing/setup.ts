import { afterEach } from "vitest";
import { bufferConsole, printMessagesOnFailure } from "./bufferConsole";
import { deletePhoneFolders } from "./deletePhoneFolders";

bufferConsole();
afterEach(printMessagesOnFailure);
// Allow more time, because a fuzz test can create a thousand folders.
afterEach(deletePhoneFolders, 120_000);
