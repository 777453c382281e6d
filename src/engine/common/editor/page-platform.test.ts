/*
 * Checks how `pagePlatform` tells a received file from a failed request, with a fake
 * XMLHttpRequest whose address dictates the response.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { pagePlatform } from './page-platform'

/**
 * Fake request that responds to an address of the form "status text" with that status and text. Without a number, the
 * request fails.
 */
class Request {
  status = 0
  response: ArrayBuffer | null = null
  onload = () => {}
  onerror = () => {}
  private address = ''

  open(_method: string, address: string): void {
    // Throwing here reaches the `catch` in `fetchBytes`, which rejects with the status still at 0.
    if (address === 'unreadable') throw new Error('No address')
    this.address = address
  }

  send(): void {
    // Without leading digits there is no match, so `status` is undefined and "no answer" ends in
    // `onerror`.
    const [, status, body] = /^(\d+) ?(.*)/.exec(this.address) ?? []
    if (status === undefined) return this.onerror()
    this.status = Number(status)
    this.response = new TextEncoder().encode(body).buffer
    this.onload()
  }
}

vi.stubGlobal('XMLHttpRequest', Request)
afterAll(() => vi.unstubAllGlobals())

test.each([
  ['200 grün', 'grün'],
  ['200', ''],
  ['0 from disk', 'from disk'],
])('a response with the status and text "%s" can be read', async (address, text) => {
  await expect(pagePlatform.fetchText(address)).resolves.toBe(text)
})

// Status 0 counts as success only with a body, so "0" fails here while "0 from disk" is read
// above.
test.each([
  ['0', 0],
  ['404 not found', 404],
  ['500 broken', 500],
  ['no answer', 0],
  ['unreadable', 0],
])('fetching "%s" fails with status %i', async (url, status) => {
  await expect(pagePlatform.fetchBytes(url)).rejects.toMatchObject({ name: 'FetchError', url, status })
})
