import { useEffect, useState } from "react";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { getTalvoranAPIHost, setTalvoranAPIHost } from "../../../../../services/api/apiHost";
import { GlobalToast } from "../../../../../ui/overlays/GlobalToast";
import { DebugCard } from "../DebugCard";
import { DebugEditDialog } from "../DebugEditDialog";

/** Setting for the server that both apps use. An empty value restores the default server. */
export function APIHostSectionCard() {
  const [host, setHost] = useState("");
  const [isOpen, setIsOpen] = useState(false);
  const loadHost = async () => setHost(await getTalvoranAPIHost());
  // biome-ignore lint/correctness/useExhaustiveDependencies: this effect must run only once
  useEffect(() => fireAndForget(loadHost()), []);
  const saveHost = async (text: string) => {
    try {
      await setTalvoranAPIHost(text);
      GlobalToast.success("Update success, please restart app");
    } catch {
      GlobalToast.error("The host was not stored");
    }
    await loadHost();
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
        onConfirm={saveHost}
      />
    </>
  );
}
