import { expect, test } from 'vitest'
import { separatorLabel, type SeparatorInfo } from './header-separators'

test.each<[Partial<SeparatorInfo>, string]>([
  [{}, 'Footer'],
  [{ side: 'header', section: 0 }, 'Header -Section 1-'],
  [{ page: 'first', section: 2 }, 'First Page Footer -Section 3-'],
  [{ page: 'even' }, 'Even Page Footer'],
  [{ page: 'odd' }, 'Odd Page Footer'],
])('the line of a footer with %o says "%s"', (info, text) => {
  const plain = { side: 'footer', lock: 'none', section: undefined, page: undefined, isSameAsPrevious: false } as const
  expect(separatorLabel({ ...plain, ...info })).toBe(text)
})
