interface TransferProgress {
  bytesSent: number;
  totalBytes: number;
}

export interface FileUpload {
  uri: string;
  url: string;
  headers: Readonly<Record<string, string>>;
  signal?: AbortSignal;
  onProgress?: (progress: TransferProgress) => void;
}

interface DownloadOptions {
  signal: AbortSignal;
  /** Called whenever a part of the file has come. */
  onProgress: () => void;
}

/** The app's own files, named by "file://" addresses that stay valid over restarts. */
export interface Files {
  /** Both end with "/". What lies under `cache` may be removed by the system at any time. */
  readonly directories: { cache: string; documents: string };
  makeDirectory(uri: string): void;
  exists(uri: string): boolean;
  /** In bytes; null when there is no such file. */
  size(uri: string): number | null;
  /** The addresses of the files in a folder; empty when there is no such folder. */
  list(directoryUri: string): string[];
  /** The last bytes of a file, or all of a shorter one. */
  readEnd(uri: string, length: number): Promise<Uint8Array>;
  copy(from: string, to: string): Promise<void>;
  move(from: string, to: string): Promise<void>;
  /** A file that isn't there counts as deleted. */
  delete(uri: string): void;
  /** Writes the body of a 2xx answer to the file; rejects, and leaves no file, on any other (`DownloadRefusal`). */
  download(url: string, to: string, options: DownloadOptions): Promise<void>;
  /** Sends the file as the body of a PUT and gives the answer's status; rejects when there is no answer. */
  put(upload: FileUpload): Promise<{ status: number; body: string }>;
  /** What an image view can show for this file. */
  displayUri(uri: string): string;
}
