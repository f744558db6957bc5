import { useEffect, useState } from "react";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { getTalvoranAPIHost, setTalvoranAPIHost } from "../../../../../services/api/apiHost";
import { GlobalToast } from "../../../../../ui/overlays/GlobalToast";
import { DebugCard } from "../DebugCard";
import { DebugEditDialog } from "../DebugEditDialog";

/** Points both apps at another server; an empty text ends it. */
export function APIHostSectionCard() {
  const [host, setHost] = useState("");
  const [isOpen, setIsOpen] = useState(false);
  const read = async () => setHost(await getTalvoranAPIHost());
  // biome-ignore lint/correctness/useExhaustiveDependencies: once is enough
  useEffect(() => fireAndForget(read()), []);
  const save = async (text: string) => {
    try {
      await setTalvoranAPIHost(text);
      GlobalToast.success("Update success, please restart app");
    } catch {
      GlobalToast.error("The host was not stored");
    }
    await read();
    return true;
  };
  return (
    <>
      <DebugCard
        title="API host"
        items={[{ title: "Custom host", extra: host, onPress: () => setIsOpen(true) }]}
      />
      <DebugEditDialog
        title="Set custom host"
        allowEmpty
        isOpen={isOpen}
        defaultContent={host}
        onClose={() => setIsOpen(false)}
        onConfirm={save}
      />
    </>
  );
}
