const NOT_A_FILE = /^(https?|data|blob):/i;
const FILE_SCHEME = 'file://';

/** Where the shell serves the page and all that belongs to it. */
export const PAGE_PATH = '/app/';
export const LINK_PATH = `${PAGE_PATH}link`;
export const LOCAL_FILE_PATH = `${PAGE_PATH}local-file`;

export function toPosixPath(path: string): string {
  return path.replaceAll('\\', '/').replace(/^(?=[a-z]:\/)/i, '/');
}

/** A "%" that begins no escape is part of the name. */
function decodeEscapes(text: string): string {
  return text.replace(/(%[0-9a-f]{2})+/gi, (escapes) => {
    try {
      return decodeURIComponent(escapes);
    } catch {
      return escapes;
    }
  });
}

export function toNativePath(pathOrUrl: string): string {
  const path = pathOrUrl.startsWith(FILE_SCHEME) ? decodeEscapes(pathOrUrl.slice(FILE_SCHEME.length)) : pathOrUrl;
  return path.replace(/^\/(?=[a-z]:\/)/i, '');
}

/** The lasting address of a file, fit to be stored. The page cannot load it: see `toPageUrl`. */
export function toFileUrl<Given extends string | null | undefined>(pathOrUrl: Given): Given | string {
  if (!pathOrUrl || NOT_A_FILE.test(pathOrUrl)) return pathOrUrl;
  return FILE_SCHEME + encodeURI(toPosixPath(toNativePath(pathOrUrl))).replace(/[#?]/g, encodeURIComponent);
}

/** The address under which this page can show a local picture, sound, video or PDF. Never store it. */
export function toPageUrl<Given extends string | null | undefined>(pathOrUrl: Given): Given | string {
  if (!pathOrUrl || NOT_A_FILE.test(pathOrUrl) || pathOrUrl.startsWith(PAGE_PATH)) return pathOrUrl;
  return `${LOCAL_FILE_PATH}?path=${encodeURIComponent(toNativePath(pathOrUrl))}`;
}

/** Joins with the separator that the folder uses. */
export function joinPath(folder: string, ...names: string[]): string {
  const separator = /^([a-z]:\\|\\\\)/i.test(folder) ? '\\' : '/';
  return names.reduce((path, name) => path.replace(/[\\/]+$/, '') + separator + name.replace(/^[\\/]+/, ''), folder);
}

export function baseName(path: string): string {
  return /([^\\/]*)[\\/]*$/.exec(path)?.[1] ?? '';
}

export function folderName(path: string): string {
  const folder = path.replace(/[^\\/]+[\\/]*$/, '');
  const isRoot = /^(\/?[a-z]:)?[\\/]$/i.test(folder);
  return isRoot ? folder : folder.slice(0, -1) || '.';
}
