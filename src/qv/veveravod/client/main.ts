// The client's entry. A host imports it, sets up its plugins, and raises "deviceready" and READY.
import 'qv/logging/error-reporter';
import 'css/base.css';
import { app } from 'qv/veveravod/client/app';

declare global {
  /** The app has been started, though it may have no screen yet. */
  var webClientReady: boolean | undefined;
}

requestAnimationFrame(() => {
  app();
  globalThis.webClientReady = true;
});
