// The bridge script of a packaged browser app, whose page embeds the engine and the other services as two modules.
import { createEmbedBridge } from 'launcher/embed-bridge';
import { installBridge } from 'launcher/install-bridge';

installBridge(createEmbedBridge());
