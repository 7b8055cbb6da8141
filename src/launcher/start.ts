// The host page's script. Whatever it imports directly delays the splash; everything else is fetched behind it.
import { fileSystem } from 'host/files/entries';
import { native } from 'platform/native';
import { launch } from 'qv/veveravod/client/naClApp';

/** At the root, so that it also answers for the engine's worker and for the pages that the app shows in frames. */
const SERVICE_WORKER = '/service-worker.js';

/** Only a build has a worker, and a browser offers the facility only over https or on a loopback address. */
function registerOfflineCache(): void {
  if (!import.meta.env.PROD) return;
  navigator.serviceWorker
    ?.register(SERVICE_WORKER)
    .catch((error) => console.warn('The client will not start without a network.', error));
}

native.fileSystem = fileSystem;

const launcher = launch({
  bridges: { browser: () => import('launcher/browser-bridge'), chrome: () => import('launcher/chrome-bridge') },
  engine: () => import('launcher/engine-script'),
  main: () => import('qv/veveravod/client/main.built'),
});
// Filling the cache must not compete with the start for the line.
launcher.started.then((isRunning) => isRunning && registerOfflineCache());
