/*
 * Classifies the device from what the browser reports about itself and from which members the
 * window has. The public getters rest on the underscore tests, which look again on every call;
 * only the instance is kept. Desktop has no test of its own: it is whatever is neither Android nor
 * iOS, so a change to either of those also shifts the desktop and tablet answers.
 */
import { register } from 'qv/utils/register';

const DeviceType = { TABLET: 'tablet', SMARTPHONE: 'mobile', DESKTOP: 'desktop' } as const;

const DevicePlatform = {
  IPHONE: 'iPhone',
  IPAD: 'iPad',
  IOS: 'ios',
  ANDROID: 'android',
  DESKTOP: 'desktop',
  BLACKBERRY: 'blackberry',
  WINDOWNS_MOBILE: 'windowsmobile',
} as const;

/**
 * For major 5, "OS 5_1_1 like Mac OS X" matches but "OS 15_1 like Mac OS X" doesn't, because the
 * number must follow "OS " directly. At least one part after the major is required, and each is a
 * single digit.
 */
const isIOSVersion = (major: number) => new RegExp(`OS ${major}(_\\d)+ like Mac OS X`, 'i').test(navigator.userAgent);
const claimsMobile = () => /mobile/i.test(navigator.userAgent);

/** The kind of device and its abilities, as the web view describes itself. Every `new` gives the same instance. */
export class DeviceConfiguration {
  static readonly DeviceType = DeviceType;
  static readonly DevicePlatform = DevicePlatform;

  private static instance?: DeviceConfiguration;

  constructor() {
    DeviceConfiguration.instance ??= this;
    // biome-ignore lint/correctness/noConstructorReturn: construction is how callers reach the page's one instance
    return DeviceConfiguration.instance;
  }

  get_deviceType(): (typeof DeviceType)[keyof typeof DeviceType] {
    // Tablets are asked for first, because an Android tablet is no desktop either and would come
    // out as a smartphone below.
    if (this._isTablet()) return DeviceType.TABLET;
    return this._isDesktop() ? DeviceType.DESKTOP : DeviceType.SMARTPHONE;
  }

  get_devicePlatform(): (typeof DevicePlatform)[keyof typeof DevicePlatform] {
    if (this._isAndroid()) return DevicePlatform.ANDROID;
    return this._isIOS() ? DevicePlatform.IOS : DevicePlatform.DESKTOP;
  }

  hasTouch(): boolean {
    return 'ontouchstart' in window;
  }

  get_supportsDeviceOrientation(): boolean {
    return 'DeviceOrientationEvent' in window || 'OrientationEvent' in window;
  }

  get_supportsDeviceMotion(): boolean {
    return 'DeviceMotionEvent' in window;
  }

  supportsHtml5FileApi(): boolean {
    return 'File' in window && 'FileReader' in window;
  }

  hasUnsupportedIOS(): boolean {
    return this._isIOS4() || this._isIOS5();
  }

  /** Chromium with touch input behaves like Android's web view and counts as Android. */
  _isAndroid(): boolean {
    return /android/i.test(navigator.appVersion) || (navigator.vendor === 'Google Inc.' && this.hasTouch());
  }

  _isIOS(): boolean {
    return this._isIPhone() || this._isIPad();
  }

  _isIPhone(): boolean {
    return navigator.platform.includes('iPhone');
  }

  _isIPad(): boolean {
    return navigator.platform.includes('iPad');
  }

  _isIOS4(): boolean {
    return isIOSVersion(4);
  }

  _isIOS5(): boolean {
    return isIOSVersion(5);
  }

  _isIOS6(): boolean {
    return isIOSVersion(6);
  }

  _isDesktop(): boolean {
    return !this._isAndroid() && !this._isIOS();
  }

  _isAndroidTablet(): boolean {
    // Android phones have "Mobile" in their user agent, while tablets leave it out.
    return this._isAndroid() && !claimsMobile();
  }

  _isTablet(): boolean {
    // A laptop with a touch screen running Chromium counts as Android and doesn't claim to be
    // mobile, so it comes out as a tablet.
    return !claimsMobile() && !this._isIPhone() && !this._isDesktop();
  }
}

register('qv.environment.DeviceConfiguration', DeviceConfiguration);
