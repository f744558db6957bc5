import { cacheable } from "../../foundation/cacheable";
import { isDeepEqual } from "../../foundation/isDeepEqual";
import type { UnsentChoices } from "../../foundation/native/stored/UnsentChoices";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { insist } from "../../foundation/tasks/insist";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import { currentPerson, untilPersonChanges } from "../person/personChanges";
import { sendUserSetting } from "./requests/sendUserSetting";

type Name = keyof UnsentChoices;

const readUnsent = async () => (await localStorageService.getItem("unsent-choices")) ?? {};

/** Languages that somebody has chosen, kept on the phone until the server has heard of them. */
export class UserChoices {
  readonly #writes = new TaskQueue();
  /** How many there have been in this run of the app. */
  count = 0;

  async choose(choice: UnsentChoices): Promise<void> {
    this.count++;
    await this.#change((unsent) => ({ ...unsent, ...choice }));
    await this.send();
  }

  /** False while the server has not heard of all of them. */
  async send(): Promise<boolean> {
    const unsent = await this.#writes.run(readUnsent);
    const names = Object.keys(unsent) as Name[];
    const answers = names.map((name) => this.#sendOne(name, unsent[name], currentPerson()));
    return (await Promise.all(answers)).every(Boolean);
  }

  readonly #sendOne = cacheable(
    async (name: Name, value: UnsentChoices[Name], _person: number): Promise<boolean> => {
      const isSamePerson = untilPersonChanges();
      const { success, response } = await sendUserSetting(name, value);
      // What the server does not take now it never will.
      const isHeard = success || response?.status === 400;
      if (!isHeard || !isSamePerson()) return false;
      await this.#change(({ [name]: latest, ...others }) =>
        isDeepEqual(latest, value) ? others : { ...others, [name]: latest },
      );
      return true;
    },
  );

  #change(change: (unsent: UnsentChoices) => UnsentChoices): Promise<void> {
    const isSamePerson = untilPersonChanges();
    return this.#writes.run(async () => {
      const unsent = await insist(readUnsent);
      if (!isSamePerson()) return;
      await insist(() => localStorageService.setItem("unsent-choices", change(unsent)));
    });
  }
}
