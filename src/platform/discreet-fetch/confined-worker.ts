import workerURL from 'platform/discreet-fetch/worker?worker&url';
import { setProperties } from 'platform/set-properties';

/** A worker that reaches the page's own server only, whatever a redirect says: the policy of a hidden frame binds it. */
export function startConfinedWorker(options: WorkerOptions): Worker {
  const frame = setProperties(document.createElement('iframe'), { hidden: true });
  document.body.append(frame);
  const inner = frame.contentWindow as Window & typeof globalThis;
  // Firefox knows no 'self' here, and a policy can't name every host, such as [::1].
  inner.document.write(`<meta http-equiv="Content-Security-Policy" content="connect-src 'self' ${location.origin}">`);
  inner.document.close();
  // The policy would not hold for a script that has an address of its own.
  const script = new Blob([`import '${new URL(workerURL, document.baseURI)}'`], { type: 'text/javascript' });
  return new inner.Worker(URL.createObjectURL(script), options);
}
