// The bridge script of a desktop browser. The page answers the services itself, and passes on the engine's.
import { createBridge } from 'host/bridge';
import { services } from 'host/services';
import { whenEngineRuns } from 'launcher/engine-module';
import { installBridge } from 'launcher/install-bridge';

const engine = whenEngineRuns();
engine.then(() => document.dispatchEvent(new Event('WASMLoaded')));

const execute = async (action: unknown, args: unknown) => (await engine).execute(action, args);

installBridge(createBridge({ ...services, OrlaniReport: { execute } }, () => window.close()));
