import { decodeBase64, encodeBase64 } from './base64'
import { platform } from './platform'
import { md2, md4, md5 } from './hashes/md'
import { ripemd128, ripemd160 } from './hashes/ripemd'
import { sha1, sha256 } from './hashes/sha'
import { whirlpool } from './hashes/whirlpool'
import { sha384, sha512 } from './sha-512'

/** A password and the parameters with which a file hashed it. */
interface PasswordHashRequest {
  readonly password: string
  /** Salt in base64. */
  readonly salt: string
  /** Number of times that the hash is hashed again. */
  readonly spinCount: number
  /**
   * Name of the algorithm as in files, such as "SHA-512". Undefined for the hashes of old files, which are four
   * hexadecimal digits without a salt.
   */
  readonly algorithm?: string | undefined
}

type HashFunction = (bytes: Uint8Array) => Uint8Array

/** The hash functions by their names in files. */
const hashFunctions: ReadonlyMap<string, HashFunction> = new Map([
  ['MD2', md2],
  ['MD4', md4],
  ['MD5', md5],
  ['RIPEMD-128', ripemd128],
  ['RIPEMD-160', ripemd160],
  ['SHA-1', sha1],
  ['SHA-256', sha256],
  ['SHA-384', sha384],
  ['SHA-512', sha512],
  ['WHIRLPOOL', whirlpool],
])

/** Longest time without a pause, in ms. */
const sliceLength = 10
/** Largest supported number of rounds. Damaged files can ask for more than anybody would wait for. */
const mostRounds = 10_000_000
/** Number of rounds after which the elapsed time is checked. */
const roundsAtOnce = 200

/**
 * Hashes passwords in short slices, so that the page stays responsive. Returns the hashes in base64, in the order of
 * the requests. A hash is undefined if the algorithm is unknown or there are too many rounds.
 */
export async function computePasswordHashes(
  requests: readonly PasswordHashRequest[],
): Promise<readonly (string | undefined)[]> {
  const hashes: (string | undefined)[] = []
  for (const request of requests) hashes.push(await computeHash(request))
  return hashes
}

async function computeHash({ password, salt, spinCount, algorithm }: PasswordHashRequest): Promise<string | undefined> {
  if (algorithm === undefined) return legacyHash(password)
  const hash = hashFunctions.get(algorithm)
  if (!hash || spinCount > mostRounds) return undefined
  let result = hash(joined(decodeBase64(salt) ?? new Uint8Array(), utf16Of(password)))
  const input = new Uint8Array(result.length + 4)
  const round = new DataView(input.buffer, result.length)
  const rounds = Math.max(0, spinCount)
  let end = platform.elapsed() + sliceLength
  for (let i = 0; i < rounds; i++) {
    input.set(result)
    round.setUint32(0, i, true)
    result = hash(input)
    if (i % roundsAtOnce !== 0 || platform.elapsed() < end) continue
    await new Promise<void>(next => void setTimeout(next))
    end = platform.elapsed() + sliceLength
  }
  return encodeBase64(result)
}

export async function passwordMatches(request: PasswordHashRequest, hash: string): Promise<boolean> {
  const [found] = await computePasswordHashes([request])
  return found !== undefined && found === (request.algorithm === undefined ? hash.toUpperCase() : hash)
}

/** Returns the 16-bit hash of old files as four hexadecimal digits. It offers no real protection. */
function legacyHash(password: string): string {
  let hash = 0
  const turn = (): number => ((hash << 1) & 0x7fff) | (hash >> 14)
  for (let i = password.length - 1; i >= 0; i--) hash = turn() ^ (password.charCodeAt(i) & 0xff)
  return (turn() ^ password.length ^ 0xce4b).toString(16).toUpperCase().padStart(4, '0')
}

/**
 * Returns the eight hexadecimal digits from which some programs compute the hash of a text document's password. They
 * depend only on the first 15 characters of the password.
 */
export function documentPasswordKey(password: string): string {
  const bytes = Array.from(password.slice(0, 15), letter => letter.charCodeAt(0) & 0xff || letter.charCodeAt(0) >> 8)
  let check = 0xffff
  for (const byte of bytes) {
    check ^= (byte & 0x7f) << 8
    for (let bit = 0; bit < 8; bit++) check = ((check << 1) & 0xffff) ^ (check & 0x8000 ? 0x1021 : 0)
  }
  const digits = check.toString(16).toUpperCase().padStart(4, '0') + legacyHash(String.fromCharCode(...bytes))
  return digits.replace(/(..)(..)(..)(..)/, '$4$3$2$1')
}

/** Returns a random salt for a new password, in base64. */
export function createSalt(): string {
  return encodeBase64(crypto.getRandomValues(new Uint8Array(16)))
}

function joined(a: Uint8Array, b: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(a.length + b.length)
  bytes.set(a)
  bytes.set(b, a.length)
  return bytes
}

/** Encodes a text as little-endian UTF-16. */
function utf16Of(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length * 2)
  const view = new DataView(bytes.buffer)
  for (let i = 0; i < text.length; i++) view.setUint16(i * 2, text.charCodeAt(i), true)
  return bytes
}
