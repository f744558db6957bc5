import { useEffect, useState } from "react";
import type { Phone } from "../core/Phone";
import type { SharedFile } from "../core/ShareSheet";
import { FileIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import "./share-sheet.css";

const MIME_TYPES: Record<string, string> = {
  ogg: "audio/ogg",
  wav: "audio/wav",
  log: "text/plain",
  txt: "text/plain",
  json: "text/plain",
};

/** Maximum length of a text file's preview, which shows the end of the file. */
const MAX_PREVIEW_BYTES = 4000;

/** Android's share sheet. In the simulator, the user can download the shared file. */
export function ShareSheet({ phone }: { phone: Phone }) {
  const { file } = phone.shareSheet;
  if (!file) return null;
  return (
    <div className="prompt-shade" onMouseDown={keepFocus}>
      <section className="prompt share-sheet" aria-label={file.title}>
        <p>{file.title}</p>
        <SharedFileContent key={file.path} phone={phone} file={file} />
        <button type="button" onClick={() => phone.shareSheet.close()}>
          Close
        </button>
      </section>
    </div>
  );
}

function SharedFileContent({ phone, file }: { phone: Phone; file: SharedFile }) {
  const fileName = file.path.split("/").at(-1) ?? "";
  const mimeType = MIME_TYPES[fileName.split(".").at(-1) ?? ""] ?? "application/octet-stream";
  const [content, setContent] = useState<{ url: string; size: number; text: string }>();

  useEffect(() => {
    let url = "";
    let isOpen = true;
    const readFile = async () => {
      const bytes = (await phone.backendModules.call("FileSystemModule", "read", [
        file.path,
      ])) as Uint8Array;
      if (!isOpen) return;
      url = URL.createObjectURL(new Blob([Uint8Array.from(bytes)], { type: mimeType }));
      const text = new TextDecoder().decode(bytes.subarray(-MAX_PREVIEW_BYTES));
      setContent({ url, size: bytes.length, text });
    };
    void readFile();
    return () => {
      isOpen = false;
      URL.revokeObjectURL(url);
    };
  }, [phone, file.path, mimeType]);

  return (
    <>
      <div className="file">
        <FileIcon />
        <span>
          {fileName}
          <small>{content ? formatFileSize(content.size) : "…"}</small>
        </span>
      </div>
      {mimeType.startsWith("audio") && content && (
        // biome-ignore lint/a11y/useMediaCaption: there are no captions for recordings
        <audio controls src={content.url} />
      )}
      {mimeType === "text/plain" && <pre>{content?.text}</pre>}
      <a href={content?.url} download={fileName}>
        Download
      </a>
    </>
  );
}

const formatFileSize = (byteCount: number) =>
  byteCount < 1024 ** 2
    ? `${Math.ceil(byteCount / 1024)} KB`
    : `${(byteCount / 1024 ** 2).toFixed(1)} MB`;
