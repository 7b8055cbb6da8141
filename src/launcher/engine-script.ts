// Starts the engine's worker, and fails to load when that does.
import { engine } from 'host/engine-worker';
import { publishEngine } from 'launcher/engine-module';

// An empty batch asks for nothing but an answer.
await engine.execute('batch', []);
publishEngine(engine);
