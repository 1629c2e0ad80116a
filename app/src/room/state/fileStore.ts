const mostBytes = 24 * 1024 * 1024;
type ContentFileRecord = { name: string; blob: Blob; saved: number; size: number };

const settled = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error!);
  });

let opening: Promise<IDBDatabase | undefined> | undefined;
const open = () =>
  (opening ??= new Promise<IDBDatabase | undefined>((resolve) => {
    const request = indexedDB.open("velmo-zolu-content-v1", 1);
    request.onupgradeneeded = () =>
      request.result.createObjectStore("files", { keyPath: "name" }).createIndex("saved", "saved");
    request.onsuccess = () => resolve(request.result);
    request.onerror = request.onblocked = () => resolve(undefined);
  }).catch(() => undefined));

/** What was fetched stays on the phone, the newest of it. Without a store everything is fetched anew. */
export const fileStore = {
  async get(name: string): Promise<Blob | undefined> {
    try {
      const files = (await open())?.transaction("files").objectStore("files");
      return files && (await settled<ContentFileRecord | undefined>(files.get(name)))?.blob;
    } catch {
      return undefined;
    }
  },
  async put(name: string, blob: Blob) {
    try {
      const files = (await open())?.transaction("files", "readwrite").objectStore("files");
      if (!files) return;
      await settled(files.put({ name, blob, saved: Date.now(), size: blob.size } satisfies ContentFileRecord));
      let total = 0;
      const walk = files.index("saved").openCursor(null, "prev");
      walk.onsuccess = () => {
        const cursor = walk.result;
        if (!cursor) return;
        total += (cursor.value as ContentFileRecord).size;
        if (total > mostBytes) cursor.delete();
        cursor.continue();
      };
    } catch {
      // It is fetched again next time.
    }
  },
};
