import workerURL from 'platform/discreet-fetch/worker?worker&url';
import { setProperties } from 'platform/set-properties';

/** A worker that reaches the page's own server only, whatever a redirect says: the policy of a hidden frame binds it. */
export function startConfinedWorker(options: WorkerOptions, onerror: () => void): MessagePort {
  const { port1, port2 } = new MessageChannel();
  const frame = setProperties(document.createElement('iframe'), {
    hidden: true,
    srcdoc: `<meta http-equiv="Content-Security-Policy" content="connect-src ${location.origin}">`,
  });
  frame.onload = () => {
    const { Worker } = frame.contentWindow as Window & typeof globalThis;
    // The policy would not hold for a script that has an address of its own.
    const script = new Blob([`import '${new URL(workerURL, document.baseURI)}'`], { type: 'text/javascript' });
    const worker = setProperties(new Worker(URL.createObjectURL(script), options), { onerror });
    port2.onmessage = ({ data, ports }) => worker.postMessage(data, [...ports]);
  };
  document.body.append(frame);
  return port1;
}
