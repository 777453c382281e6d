import { expect, test } from 'vitest'
import { createSalt, passwordMatches } from './password-hash'

const hash = 'E+7WSo8ql36+mbRSswi0jStn04gb6wOl3GVVHieEBBEoJ6G9sK9buWFYny49QfapUc8X8oHbcezpHjM8M/y8uw=='

test('a password is known again by its hash, and no other one', async () => {
  const request = { password: 'abc', salt: 'AAECAwQFBgcICQoLDA0ODw==', spinCount: 100_000, algorithm: 'SHA-512' }
  await expect(passwordMatches(request, hash)).resolves.toBe(true)
  await expect(passwordMatches({ ...request, password: 'abd', spinCount: 10 }, hash)).resolves.toBe(false)
  await expect(passwordMatches({ ...request, algorithm: 'unknown' }, hash)).resolves.toBe(false)
  expect(createSalt()).not.toBe(createSalt())
})
