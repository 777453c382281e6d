import { beforeAll } from 'vitest'
import { resetEngine } from '../src/engine/common/base/reset-engine'

beforeAll(resetEngine)
