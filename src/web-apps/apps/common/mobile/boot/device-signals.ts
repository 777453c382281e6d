/**
 * Changes the information about the device before the user interface kit reads it, and adapts the loading placeholder
 * to it.
 */

interface DeviceSignals {
  readonly userAgent: string
  readonly platform: string
  /** CSS classes for the navigation bar of the placeholder. */
  readonly barClasses: readonly string[]
}

/**
 * Returns the information to be reported about a device. A desktop browser is reported as an iPad, so that it gets the
 * appearance for touch.
 */
export function deviceSignals({
  userAgent,
  platform,
  pixelRatio,
}: {
  userAgent: string
  platform: string
  pixelRatio: number | undefined
}): DeviceSignals {
  const barClasses = pixelRatio ? [`skl-pixel-ratio--${Math.floor(pixelRatio)}`] : []
  if (userAgent.includes('Android')) {
    return {
      userAgent,
      // The kit treats "Win32" as a desktop, even if the browser is simulating an Android phone.
      platform: platform === 'Win32' ? 'Win32Debug' : platform,
      barClasses: [...barClasses, 'skl-navbar--md'],
    }
  }
  if (/iPad.*OS\s[\d_]+|(iPhone\sOS|iOS)\s[\d_]+/.test(userAgent)) {
    return { userAgent, platform, barClasses: [...barClasses, 'skl-navbar--ios'] }
  }
  return { userAgent: `iPad; CPU OS 11_0 ${userAgent}`, platform, barClasses }
}

export function applyDeviceSignals(page: Window & typeof globalThis): void {
  const { navigator, document, devicePixelRatio: pixelRatio } = page
  const { userAgent, platform } = navigator
  const signals = deviceSignals({ userAgent, platform, pixelRatio })
  for (const name of ['userAgent', 'platform'] as const) {
    if (signals[name] !== navigator[name]) {
      Object.defineProperty(navigator, name, { get: () => signals[name], configurable: true })
    }
  }
  document.querySelector('.skl-navbar')?.classList.add(...signals.barClasses)
}
