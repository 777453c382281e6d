/*
 * Pins each form of result: relative, from the root, file address and null.
 */
import { expect, test } from 'vitest'
import { relativeFilePath } from './relative-file-path'

// C:/a/x/src is outside the folder C:/a/b, so its path starts at the root.
test.each([
  ['C:/a/b/src', 'C:/a/b/doc', 'src'],
  ['C:/a/b/c/src', 'C:/a/b/doc', 'c/src'],
  ['C:/a/x/src', 'C:/a/b/doc', '/a/x/src'],
  ['D:/a/src', 'C:/a/doc', String.raw`file:///D:\a\src`],
  ['C:/src', 'C:/a/b/doc', '/src'],
  ['', 'C:/doc', null],
])('returns the path of "%s" relative to "%s"', (target, base, expected) => {
  expect(relativeFilePath(target, base)).toBe(expected)
})
