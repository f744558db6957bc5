import koffi, { type TypeObject } from "koffi";

// Make librime log only errors. It reads this variable when it is loaded.
process.env.GLOG_minloglevel = "2";
const library = koffi.load("librime.so.1");

// Don't name koffi's types. Tests load this module several times in one process, and koffi rejects
// a second type with the same name.

/**
 * The first members of librime's `RimeTraits` struct. `size` tells librime that the other members
 * are missing.
 */
const RimeTraits = koffi.struct({ size: "int", sharedFolder: "str", userFolder: "str" });

/**
 * librime's API struct: its size, followed by pointers to the functions. Newer versions of librime
 * export most functions only through this struct.
 */
const functionTable = library.func("void *rime_get_api()")();
function bindFunction(
  index: number,
  resultType: string,
  ...parameterTypes: (string | TypeObject)[]
) {
  const address = koffi.decode(functionTable, 8 + 8 * index, "void *");
  const functionType = koffi.proto(resultType, parameterTypes);
  return (...args: unknown[]) => koffi.call(address, functionType, ...args);
}

const setup = bindFunction(0, "void", koffi.pointer(RimeTraits));
const initialize = bindFunction(2, "void", "void *");
const startMaintenance = bindFunction(4, "int", "int");
const joinMaintenance = bindFunction(6, "void");
const getCommit = bindFunction(21, "int", "size_t", "void *");
const freeCommit = bindFunction(22, "int", "void *");
const getContext = bindFunction(23, "int", "size_t", "void *");
const freeContext = bindFunction(24, "int", "void *");
const readNextCandidate = bindFunction(76, "int", "void *");
const endCandidateList = bindFunction(77, "void", "void *");
const beginCandidateList = bindFunction(79, "int", "size_t", "void *", "int");

type SessionFunction<Rest extends unknown[], Result> = (session: number, ...rest: Rest) => Result;
export const createSession: () => number = bindFunction(13, "size_t");
export const destroySession: SessionFunction<[], number> = bindFunction(15, "int", "size_t");
export const processKey: SessionFunction<[key: number, modifiers: number], number> = bindFunction(
  18,
  "int",
  "size_t",
  "int",
  "int",
);
export const clearComposition: SessionFunction<[], void> = bindFunction(20, "void", "size_t");
export const selectSchema: SessionFunction<[id: string], number> = bindFunction(
  34,
  "int",
  "size_t",
  "str",
);
export const getInput: SessionFunction<[], string | null> = bindFunction(69, "str", "size_t");
export const selectCandidate: SessionFunction<[index: number], number> = bindFunction(
  71,
  "int",
  "size_t",
  "size_t",
);

/**
 * Starts librime. If `shouldBuild` is true, it builds new and changed schemas in `userFolder`.
 * Otherwise, it writes nothing there.
 */
export function startEngine(sharedFolder: string, userFolder: string, shouldBuild = false): void {
  setup({ size: koffi.sizeof(RimeTraits) - 4, sharedFolder, userFolder });
  initialize(null);
  if (shouldBuild && startMaintenance(0)) joinMaintenance();
}

export function takeCommittedText(session: number): string {
  const memory = allocateStruct(16);
  if (!getCommit(session, memory)) return "";
  const text = readString(memory, 8);
  freeCommit(memory);
  return text;
}

export function readContext(session: number) {
  const memory = allocateStruct(88);
  getContext(session, memory);
  const context = {
    preedit: readString(memory, 24),
    /** UTF-8 byte offset at which the unconverted part begins. */
    pendingByteOffset: memory.readInt32LE(16),
    preview: readString(memory, 72),
  };
  freeContext(memory);
  return context;
}

export interface RimeCandidate {
  text: string;
  comment: string;
}

export function readCandidates(session: number, offset: number, maxCount: number): RimeCandidate[] {
  const memory = Buffer.alloc(40);
  const candidates: RimeCandidate[] = [];
  if (!beginCandidateList(session, memory, offset)) return candidates;
  while (candidates.length < maxCount && readNextCandidate(memory)) {
    candidates.push({ text: readString(memory, 16), comment: readString(memory, 24) });
  }
  endCandidateList(memory);
  return candidates;
}

/**
 * Allocates memory for a struct whose first member is the size of the remaining members. A koffi
 * struct would not work, because librime frees the strings in the struct and can't free strings
 * that koffi has allocated.
 */
function allocateStruct(bytes: number): Buffer {
  const memory = Buffer.alloc(bytes);
  memory.writeInt32LE(bytes - 4);
  return memory;
}

function readString(memory: Buffer, offset: number): string {
  const address = memory.readBigUInt64LE(offset);
  return address === 0n ? "" : koffi.decode.string(address);
}
