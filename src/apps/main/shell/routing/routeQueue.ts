import { TaskQueue } from "../../../../foundation/tasks/TaskQueue";

/**
 * How long after a link the app's return to the foreground doesn't open a page: the link has caused
 * that return, and opens a page itself.
 */
const RECENT_LINK_DURATION_MS = 1000;

const queue = new TaskQueue();
let lastLinkTime = Number.NEGATIVE_INFINITY;

/** Runs everything that opens the next page in order, so that the last link wins. */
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
