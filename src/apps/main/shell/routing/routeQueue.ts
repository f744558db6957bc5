import { TaskQueue } from "../../../../foundation/tasks/TaskQueue";

/** The app comes to the front with a link, and that already says where to go. */
const RECENT_LINK_DURATION_MS = 1000;

const queue = new TaskQueue();
let lastLinkTime = Number.NEGATIVE_INFINITY;

/** Who goes where is decided one after the other, so that the last link wins. */
export const routeQueue = {
  run: (task: () => Promise<void>): Promise<void> => queue.run(task),

  markLinkReceived(): void {
    lastLinkTime = performance.now();
  },

  hasRecentLink: (): boolean => performance.now() - lastLinkTime < RECENT_LINK_DURATION_MS,

  clearRecentLink(): void {
    lastLinkTime = Number.NEGATIVE_INFINITY;
  },
};
