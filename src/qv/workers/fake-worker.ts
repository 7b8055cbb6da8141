// Holds a database connection open from a second thread, between the messages "start" and "stop".

const DATABASE_NAME = 'blah';

let opening: IDBOpenDBRequest | undefined;
let database: IDBDatabase | undefined;

function onMessage({ data }: MessageEvent<string>): void {
  if (data === 'start') {
    opening = indexedDB.open(DATABASE_NAME);
    opening.onsuccess = () => {
      database = opening?.result;
    };
  } else if (data === 'stop') {
    database?.close();
    database = undefined;
    if (opening) opening.onsuccess = null;
    removeEventListener('message', onMessage);
  }
}

addEventListener('message', onMessage);

export {};
