import { afterAll, beforeAll, vi } from 'vitest'
import { resetEngine } from '../src/engine/common/base/reset-engine'

beforeAll(resetEngine)

// The files of a worker share one global object.
afterAll(() => vi.unstubAllGlobals())
