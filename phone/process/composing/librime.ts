import koffi, { type TypeObject } from "koffi";

// Read when the library loads: errors alone, and to the console.
process.env.GLOG_minloglevel = "2";
const library = koffi.load("librime.so.1");

// Types without names: the tests load this module more than once in one process.

/** The members that follow are left out: it looks at the size. */
const Traits = koffi.struct({ size: "int", sharedFolder: "str", userFolder: "str" });

/** Newer versions have their functions only in this table: a size, then their addresses. */
const table = library.func("void *rime_get_api()")();
function fromTable(place: number, result: string, ...parameters: (string | TypeObject)[]) {
  const address = koffi.decode(table, 8 + 8 * place, "void *");
  const type = koffi.proto(result, parameters);
  return (...values: unknown[]) => koffi.call(address, type, ...values);
}

const setup = fromTable(0, "void", koffi.pointer(Traits));
const initialize = fromTable(2, "void", "void *");
const startMaintenance = fromTable(4, "int", "int");
const joinMaintenance = fromTable(6, "void");
const getCommit = fromTable(21, "int", "size_t", "void *");
const freeCommit = fromTable(22, "int", "void *");
const getContext = fromTable(23, "int", "size_t", "void *");
const freeContext = fromTable(24, "int", "void *");
const listNext = fromTable(76, "int", "void *");
const listEnd = fromTable(77, "void", "void *");
const listFrom = fromTable(79, "int", "size_t", "void *", "int");

type OfSession<Rest extends unknown[], Result> = (session: number, ...rest: Rest) => Result;
export const createSession: () => number = fromTable(13, "size_t");
export const destroySession: OfSession<[], number> = fromTable(15, "int", "size_t");
export const processKey: OfSession<[key: number, modifiers: number], number> = fromTable(
  18,
  "int",
  "size_t",
  "int",
  "int",
);
export const clear: OfSession<[], void> = fromTable(20, "void", "size_t");
export const selectSchema: OfSession<[id: string], number> = fromTable(34, "int", "size_t", "str");
export const getInput: OfSession<[], string | null> = fromTable(69, "str", "size_t");
export const selectCandidate: OfSession<[index: number], number> = fromTable(
  71,
  "int",
  "size_t",
  "size_t",
);

/** `build` makes what is new in the user's folder; without it nothing is written there. */
export function start(sharedFolder: string, userFolder: string, build = false): void {
  setup({ size: koffi.sizeof(Traits) - 4, sharedFolder, userFolder });
  initialize(null);
  if (build && startMaintenance(0)) joinMaintenance();
}

export function takeCommit(session: number): string {
  const memory = struct(16);
  if (!getCommit(session, memory)) return "";
  const text = textAt(memory, 8);
  freeCommit(memory);
  return text;
}

export function readContext(session: number) {
  const memory = struct(88);
  getContext(session, memory);
  const context = {
    preedit: textAt(memory, 24),
    /** Where the part begins that is not converted yet, in bytes of UTF-8. */
    openFrom: memory.readInt32LE(16),
    preview: textAt(memory, 72),
  };
  freeContext(memory);
  return context;
}

export interface Candidate {
  text: string;
  comment: string;
}

export function readCandidates(session: number, from: number, most: number): Candidate[] {
  const memory = Buffer.alloc(40);
  const candidates: Candidate[] = [];
  if (!listFrom(session, memory, from)) return candidates;
  while (candidates.length < most && listNext(memory)) {
    candidates.push({ text: textAt(memory, 16), comment: textAt(memory, 24) });
  }
  listEnd(memory);
  return candidates;
}

/**
 * Plain memory for a struct, whose first member is the size of the others. librime
 * frees the texts in it itself, which it cannot do with ones that koffi has made.
 */
function struct(bytes: number): Buffer {
  const memory = Buffer.alloc(bytes);
  memory.writeInt32LE(bytes - 4);
  return memory;
}

function textAt(memory: Buffer, offset: number): string {
  const address = memory.readBigUInt64LE(offset);
  return address === 0n ? "" : koffi.decode.string(address);
}
