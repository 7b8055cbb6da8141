// The entry of the engine's worker. Its other end is host/engine-worker.

import { type DocumentFiles, Engine } from 'engine/engine';
import { setLabelLanguage } from 'engine/table/labels';
import { messageOf } from 'engine/validate';
import type { FileAnswer, FileRequest, FromWorker, ToWorker } from 'engine/worker-messages';
import { languageOf } from 'platform/languages';

let takeFileAnswer: ((answer: FileAnswer) => void) | undefined;

const send = (message: FromWorker) => postMessage(message);

async function askForFile(request: FileRequest): Promise<Blob> {
  const answer = await new Promise<FileAnswer>((resolve) => {
    takeFileAnswer = resolve;
    send(request);
  });
  if ('fileError' in answer) throw new Error(answer.fileError);
  return answer.file ?? new Blob();
}

setLabelLanguage(languageOf(navigator.language));

const files: DocumentFiles = {
  async read(path) {
    const file = await askForFile({ path });
    return new Uint8Array(await file.arrayBuffer());
  },
  async write(path, bytes) {
    await askForFile({ path, bytes });
  },
};
// Numbered from the time, so that a view of a worker that was given up never gets another document's answers.
const engine = new Engine(files, Date.now());

addEventListener('message', async ({ data }: MessageEvent<ToWorker>) => {
  if (!('call' in data)) return takeFileAnswer?.(data);
  const { call, action, args } = data;
  try {
    send({ call, reply: await engine.execute(action, args) });
  } catch (error) {
    send({ call, error: messageOf(error) });
  }
});
send({ isListening: true });
