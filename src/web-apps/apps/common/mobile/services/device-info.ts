import type { DeviceInfo } from './contracts'

/** What tells about the device: the app, and the web view's name for itself. */
interface DeviceSources {
  /** The app's own word; whatever it answers when there is no app counts as a phone. */
  readonly isTablet: unknown
  readonly userAgent: string
}

export function readDeviceInfo({ isTablet, userAgent }: DeviceSources): DeviceInfo {
  return {
    isTablet: Boolean(isTablet),
    isPhone: !isTablet,
    tablet: Boolean(isTablet),
    phone: !isTablet,
    android: userAgent.includes('Android'),
    ios: /iPad|iPhone|iPod/.test(userAgent),
    sailfish: /Sailfish|Jolla/.test(userAgent),
    useIosStyle: true,
  }
}

/** Lets style sheets tell the devices apart. */
export function markDevice(root: Element, device: DeviceInfo): void {
  if (device.sailfish) root.classList.add('sailfish')
  // The screens kit uses the same name, but is started later.
  if (device.android) root.classList.add('device-android')
  root.classList.add(device.isTablet ? 'tablet' : 'phone')
}
