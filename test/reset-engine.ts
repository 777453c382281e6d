import { afterAll, beforeAll, vi } from 'vitest'
import { platform } from '../src/engine/common/base/platform'
import { resetEngine } from '../src/engine/common/base/reset-engine'

const { waitFor } = vi
const { screen } = platform
/** Waits for up to 20 s instead of the usual second, because a machine that runs all checks at once can be slow. */
vi.waitFor = (check, options) => waitFor(check, typeof options === 'number' ? options : { timeout: 20_000, ...options })

beforeAll(resetEngine)

// Test files that run in the same worker share `vi`, the global object and the screen.
afterAll(() => {
  vi.waitFor = waitFor
  vi.unstubAllGlobals()
  platform.screen = screen
})
