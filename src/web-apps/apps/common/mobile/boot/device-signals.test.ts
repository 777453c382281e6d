/*
 * Checks which user agent, platform and placeholder classes `deviceSignals` returns for a desktop
 * browser, two Apple devices and a simulated Android phone. The desktop row expects the prefix of
 * an iPad but no class for the bar's style.
 */
import { expect, test } from 'vitest'
import { deviceSignals } from './device-signals'

const desktop = 'Mozilla/5.0 (X11; Linux x86_64) Gecko'
const iPad = 'Mozilla/5.0 (iPad; CPU OS 17_2 like Mac OS X)'
const iPhone = 'Mozilla/5.0 (iPhone; CPU iPhone OS 16_0 like Mac OS X)'
const android = 'Mozilla/5.0 (Linux; Android 14; Phone)'

test.each([
  // User agent, platform, reported user agent, reported platform, classes
  [desktop, 'Linux x86_64', `iPad; CPU OS 11_0 ${desktop}`, 'Linux x86_64', ['skl-pixel-ratio--2']],
  [iPad, 'iPad', iPad, 'iPad', ['skl-pixel-ratio--2', 'skl-navbar--ios']],
  [iPhone, 'iPhone', iPhone, 'iPhone', ['skl-pixel-ratio--2', 'skl-navbar--ios']],
  [android, 'Win32', android, 'Win32Debug', ['skl-pixel-ratio--2', 'skl-navbar--md']],
])(
  'reports the device with the user agent "%s" on the platform "%s"',
  (userAgent, platform, reportedUserAgent, reportedPlatform, barClasses) => {
    // The ratio 2.6 is rounded down, hence the class ending in 2 in each row.
    expect(deviceSignals({ userAgent, platform, pixelRatio: 2.6 })).toEqual({
      userAgent: reportedUserAgent,
      platform: reportedPlatform,
      barClasses,
    })
  },
)
