// The main bundle, as the launcher asks for it: it starts the client, and gives the launcher its handles on it.
import 'qv/veveravod/client/main';

export { LauncherHandles } from 'qv/veveravod/client/appService/launcher-handles';
