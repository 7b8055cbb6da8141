// The device start page's script: the browser plays the device, and the app starts on it.
import 'qv/logging/error-reporter';
import 'qv/veveravod/client/main';
import { installDeviceHost } from 'host/device-host';

installDeviceHost();
