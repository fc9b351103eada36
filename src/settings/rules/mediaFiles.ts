export const MEDIA_PICKER_TYPES = { photo: 'image/*', video: 'video/*', mixed: 'image/*,video/*' };

export interface MediaAsset {
  /** A "file://" address. */
  uri: string;
  fileName: string;
  /** The MIME type; "" where the system does not know it. */
  type: string;
}

/** ".jpg", from the name, or else from the MIME type; "" when neither tells. */
export function mediaSuffix({ fileName, type }: Pick<MediaAsset, 'fileName' | 'type'>): string {
  const extension = /\.([^.]*)$/.exec(fileName)?.[1]?.replace(/[^a-z0-9]/gi, '');
  const subtype = /\/([^+]*)/.exec(type)?.[1]?.replace(/^jpeg$/i, 'jpg');
  const suffix = extension || subtype;
  return suffix ? `.${suffix.toLowerCase()}` : '';
}
