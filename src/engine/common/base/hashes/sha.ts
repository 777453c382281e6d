/*
 * Computes SHA-1 and SHA-256. Both pad the message, expand each block of 64 bytes to one word per
 * step, and add the result of the steps to the state that the next block starts with. The tables
 * of SHA-256 are derived from prime numbers when the module is loaded.
 */
import { bytesOf, padded, rotate } from './padding'

export function sha1(bytes: Uint8Array): Uint8Array {
  const view = padded(bytes)
  const state = Int32Array.from([0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0])
  const words = new Int32Array(80)
  for (let start = 0; start < view.byteLength; start += 64) {
    // Without a second argument, `getInt32` reads big-endian words, which matches the default of
    // `padded` and `bytesOf`.
    for (let i = 0; i < 16; i++) words[i] = view.getInt32(start + i * 4)
    for (let i = 16; i < 80; i++) {
      words[i] = rotate(words[i - 3]! ^ words[i - 8]! ^ words[i - 14]! ^ words[i - 16]!, 1)
    }
    let [a = 0, b = 0, c = 0, d = 0, e = 0] = state
    for (let i = 0; i < 80; i++) {
      const mixed =
        i < 20
          ? ((b & c) | (~b & d)) + 0x5a827999
          : i < 40
            ? (b ^ c ^ d) + 0x6ed9eba1
            : i < 60
              ? ((b & c) | (b & d) | (c & d)) + 0x8f1bbcdc
              : (b ^ c ^ d) + 0xca62c1d6
      // The sums may exceed 32 bits but stay exact as doubles, so it is enough to wrap them once
      // here.
      const next = (rotate(a, 5) + mixed + e + words[i]!) | 0
      e = d
      d = c
      c = rotate(b, 30)
      b = a
      a = next
    }
    ;[a, b, c, d, e].forEach((value, i) => (state[i] = state[i]! + value))
  }
  return bytesOf(state)
}

const primes: number[] = []
for (let n = 2; primes.length < 64; n++) if (primes.every(prime => n % prime !== 0)) primes.push(n)
/** Returns the first 32 fractional bits of a number. */
const fraction = (root: number): number => Math.floor((root - Math.floor(root)) * 2 ** 32) | 0
/**
 * The roots are below 8, so a double has about 50 bits left for the fraction, more than the 32
 * that are needed.
 */
const constants = Int32Array.from(primes, prime => fraction(Math.cbrt(prime)))
const initialState = Int32Array.from(primes.slice(0, 8), prime => fraction(Math.sqrt(prime)))

export function sha256(bytes: Uint8Array): Uint8Array {
  const view = padded(bytes)
  // The copy is needed because the state changes with each block, while `initialState` is shared
  // by all calls.
  const state = initialState.slice()
  const words = new Int32Array(64)
  for (let start = 0; start < view.byteLength; start += 64) {
    for (let i = 0; i < 16; i++) words[i] = view.getInt32(start + i * 4)
    for (let i = 16; i < 64; i++) {
      const [early, late] = [words[i - 15]!, words[i - 2]!]
      // `rotate` turns left, so 25 and 14 are right turns by 7 and 18. The last term is a shift
      // that drops bits.
      const first = rotate(early, 25) ^ rotate(early, 14) ^ (early >>> 3)
      const second = rotate(late, 15) ^ rotate(late, 13) ^ (late >>> 10)
      // Storing the sum in an `Int32Array` wraps it to 32 bits.
      words[i] = words[i - 16]! + first + words[i - 7]! + second
    }
    let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state
    for (let i = 0; i < 64; i++) {
      const choice = (e & f) ^ (~e & g)
      const first = (h + (rotate(e, 26) ^ rotate(e, 21) ^ rotate(e, 7)) + choice + constants[i]! + words[i]!) | 0
      const majority = (a & b) ^ (a & c) ^ (b & c)
      const second = ((rotate(a, 30) ^ rotate(a, 19) ^ rotate(a, 10)) + majority) | 0
      h = g
      g = f
      f = e
      e = (d + first) | 0
      d = c
      c = b
      b = a
      a = (first + second) | 0
    }
    ;[a, b, c, d, e, f, g, h].forEach((value, i) => (state[i] = state[i]! + value))
  }
  return bytesOf(state)
}
