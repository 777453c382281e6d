import type { DeviceInfo } from './contracts'

/** Information from which the device is recognised. */
interface DeviceSources {
  /** Result of asking the app whether it runs on a tablet. Any false value, such as undefined, stands for a phone. */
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

/** Adds CSS classes by which style sheets distinguish the devices. */
export function markDevice(root: Element, device: DeviceInfo): void {
  if (device.sailfish) root.classList.add('sailfish')
  // The UI kit sets the same class, but starts later.
  if (device.android) root.classList.add('device-android')
  root.classList.add(device.isTablet ? 'tablet' : 'phone')
}
