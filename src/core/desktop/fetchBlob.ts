import { appFileSystem, fileEncoding } from './appFileSystem';
import { bytesToText } from './bytes';
import { desktopBridge } from './desktopBridge';
import { shellFetch } from './services';

export interface BlobConfig {
  /** Milliseconds for the whole download, body included. */
  timeout?: number;
  /** Where to save the body. */
  path?: string;
  /** Saves the body under a new name in the caches folder. */
  fileCache?: boolean;
  appendExt?: string;
}

interface BlobInfo {
  status: number;
  headers: Record<string, string>;
  redirects: string[];
  respType: '';
  state: '2';
  taskId: string;
}

export interface BlobResult {
  respInfo: BlobInfo;
  /** The saved file's path, or the body as Base64 when it was not saved. */
  data: string;
  info(): BlobInfo;
  path(): string | undefined;
  base64(): string;
  text(): string;
  json(): unknown;
  /** Deletes the saved file. */
  flush(): Promise<void>;
  readFile(encoding?: string): Promise<string>;
}

export interface BlobTask extends Promise<BlobResult> {
  cancel(): void;
  /** No progress is ever reported. */
  progress(...ignored: unknown[]): BlobTask;
  uploadProgress(...ignored: unknown[]): BlobTask;
}

/** A list is sent as a multipart form. */
type BlobBody = BodyInit | { name: string; data: string | Blob }[] | null;

let downloadCount = 0;

function toBody(body?: BlobBody): BodyInit | null | undefined {
  if (!Array.isArray(body)) return body;
  const form = new FormData();
  for (const { name, data } of body) form.append(name, data);
  return form;
}

function targetOf({ path, fileCache, appendExt }: BlobConfig, taskId: string): string | undefined {
  if (path) return path;
  if (!fileCache) return undefined;
  return `${appFileSystem.CachesDirectoryPath}/blob-${Date.now()}-${taskId}${appendExt ? `.${appendExt}` : ''}`;
}

async function download(config: BlobConfig, url: string, init: RequestInit): Promise<BlobResult> {
  const response = await shellFetch(url, init);
  const bytes = new Uint8Array(await response.arrayBuffer());
  const respInfo: BlobInfo = {
    status: response.status,
    headers: Object.fromEntries(response.headers),
    redirects: [response.url],
    respType: '',
    state: '2',
    taskId: String(++downloadCount),
  };
  const target = targetOf(config, respInfo.taskId);
  if (target) await desktopBridge.files.write(target, bytes);
  return {
    respInfo,
    data: target ?? bytesToText(bytes, 'base64'),
    info: () => respInfo,
    path: () => target,
    base64: () => bytesToText(bytes, 'base64'),
    text: () => bytesToText(bytes),
    json: () => JSON.parse(bytesToText(bytes)),
    flush: async () => (target ? appFileSystem.unlink(target) : undefined),
    readFile: async (encoding) =>
      target ? appFileSystem.readFile(target, encoding) : bytesToText(bytes, fileEncoding(encoding)),
  };
}

/** One HTTP request whose body is kept or saved to a file. An error status is an ordinary result. */
export function fetchBlob(
  config: BlobConfig,
  method: string,
  url: string,
  headers: Record<string, string> = {},
  body?: BlobBody,
): BlobTask {
  const controller = new AbortController();
  const cancel = () => controller.abort();
  const timer = config.timeout ? setTimeout(cancel, config.timeout) : undefined;
  const result = download(config, url, { method, headers, body: toBody(body), signal: controller.signal });
  const task: BlobTask = Object.assign(
    result.finally(() => clearTimeout(timer)),
    { cancel, progress: () => task, uploadProgress: () => task },
  );
  return task;
}
