/*
 * Compares password hashes with known values, from the salted and repeated ones to the short ones
 * of old files. The requests go through the asynchronous functions, which answer undefined or
 * false instead of rejecting if they can't compute a hash. The key of a document password is
 * computed synchronously.
 */
import { expect, test } from 'vitest'
import { decodeBase64 } from './base64'
import { computePasswordHashes, createSalt, documentPasswordKey, passwordMatches } from './password-hash'

const hash = 'E+7WSo8ql36+mbRSswi0jStn04gb6wOl3GVVHieEBBEoJ6G9sK9buWFYny49QfapUc8X8oHbcezpHjM8M/y8uw=='

test('a hash matches only its own password', async () => {
  const request = { password: 'abc', salt: 'AAECAwQFBgcICQoLDA0ODw==', spinCount: 100_000, algorithm: 'SHA-512' }
  await expect(passwordMatches(request, hash)).resolves.toBe(true)
  await expect(passwordMatches({ ...request, password: 'abd', spinCount: 10 }, hash)).resolves.toBe(false)
  await expect(passwordMatches({ ...request, algorithm: 'unknown' }, hash)).resolves.toBe(false)
  expect(createSalt()).not.toBe(createSalt())
})

// The expected values are the published hashes of an empty text.
test.each([
  ['MD2', '8350e5a3e24c153df2275c9f80692773'],
  ['MD4', '31d6cfe0d16ae931b73c59d7e0c089c0'],
  ['MD5', 'd41d8cd98f00b204e9800998ecf8427e'],
  ['RIPEMD-128', 'cdf26213a150dc3ecb610f18f6b38b46'],
  ['RIPEMD-160', '9c1185a5c5e9fc54612808977ee8f548b2258d31'],
  ['SHA-1', 'da39a3ee5e6b4b0d3255bfef95601890afd80709'],
  ['SHA-256', 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855'],
  ['SHA-384', '38b060a751ac96384cd9327eb1b1e36a21fdb71114be0743'],
  ['WHIRLPOOL', '19fa61d75522a4669b44e39c1d2e1726c530232130d407f89afee0964997f7a7'],
])('computes the %s hash', async (algorithm, expected) => {
  // With no rounds, the result is the plain digest of salt and password.
  const [found = ''] = await computePasswordHashes([{ password: '', salt: '', spinCount: 0, algorithm }])
  const hex = Array.from(decodeBase64(found) ?? [], byte => byte.toString(16).padStart(2, '0')).join('')
  // Some expected values are only the start of the digest, such as 48 of 96 digits for SHA-384.
  expect(hex.slice(0, expected.length)).toBe(expected)
})

test('supports the four-digit hashes of old files and refuses too many rounds', async () => {
  const old = { salt: '', spinCount: 0 }
  // Without an algorithm, the legacy hash is used. For "test" it goes through 0x74, 0x9B, 0x153
  // and 0x2D2 to CBEB. The expected digits may be lowercase, because they are converted before the
  // comparison.
  const matches = [
    { ...old, password: 'password' },
    { ...old, password: 'test' },
  ].map((request, i) => passwordMatches(request, ['83AF', 'cbeb'][i]!))
  await expect(Promise.all(matches)).resolves.toEqual([true, true])
  const endless = { password: '', salt: '', spinCount: 2e7, algorithm: 'MD5' }
  await expect(computePasswordHashes([endless])).resolves.toEqual([undefined])
})

test('computes the published key of a document password', () => {
  // The checksum 64CE and the legacy hash ED7E are joined, then the order of the four bytes is
  // reversed.
  expect(documentPasswordKey('Example')).toBe('7EEDCE64')
})
