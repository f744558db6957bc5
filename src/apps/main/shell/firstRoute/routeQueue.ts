import { TaskQueue } from "../../../../foundation/tasks/TaskQueue";

/** The app comes to the front with a link, and that already says where to go. */
const LINK_HOLDS = 1000;

const queue = new TaskQueue();
let linkCameAt = Number.NEGATIVE_INFINITY;

/** Who goes where is decided one after the other, so that the last link wins. */
export const routeQueue = {
  run: (decide: () => Promise<void>): Promise<void> => queue.run(decide),

  linkCame(): void {
    linkCameAt = performance.now();
  },

  hasFreshLink: (): boolean => performance.now() - linkCameAt < LINK_HOLDS,

  forgetLink(): void {
    linkCameAt = Number.NEGATIVE_INFINITY;
  },
};
