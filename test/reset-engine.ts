import { afterAll, beforeAll, vi } from 'vitest'
import { resetEngine } from '../src/engine/common/base/reset-engine'

beforeAll(resetEngine)

// Test files that run in the same worker share one global object.
afterAll(() => vi.unstubAllGlobals())
