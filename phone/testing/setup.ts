import { afterEach } from "vitest";
import { bufferConsole, printMessagesOnFailure } from "./bufferConsole";
import { deletePhoneFolders } from "./deletePhoneFolders";

bufferConsole();
afterEach(printMessagesOnFailure);
// A fuzz test can leave a thousand folders, which take long to delete.
afterEach(deletePhoneFolders, 120_000);
