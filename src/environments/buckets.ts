/** The folder of each upload kind on the local file server: pictures, videos, voice notes, documents. */
export const BUCKETS = { 1: 'velko-images', 2: 'velko-videos', 3: 'velko-voices', 4: 'velko-disk' } as const;

export type UploadKind = keyof typeof BUCKETS;
