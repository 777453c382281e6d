/** The hash functions MD2, MD4 and MD5. They are only used for the passwords of old files. */
import { lazy } from '../lazy'
import { bytesOf, padded, rotate } from './padding'

const initialState = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476]
/**
 * `| 0` wraps values from 2 ** 31 upwards to negative numbers with the same 32 bits, as the array
 * requires.
 */
const sines = Int32Array.from({ length: 64 }, (_, i) => Math.floor(Math.abs(Math.sin(i + 1)) * 2 ** 32) | 0)
const turns5 = [
  [7, 12, 17, 22],
  [5, 9, 14, 20],
  [4, 11, 16, 23],
  [6, 10, 15, 21],
]
const turns4 = [
  [3, 7, 11, 19],
  [3, 5, 9, 13],
  [3, 9, 11, 15],
]
/**
 * Each index is the step with its four bits reversed: step 1 (0001) reads word 8 (1000), step 3
 * reads word 12.
 */
const thirdOrder4 = [0, 8, 4, 12, 2, 10, 6, 14, 1, 9, 5, 13, 3, 11, 7, 15]

export function md5(bytes: Uint8Array): Uint8Array {
  return digest(bytes, 64, (step, a, b, c, d, word) => {
    const round = step >> 4
    const [mixed, index] =
      round === 0
        ? [(b & c) | (~b & d), step]
        : round === 1
          ? [(b & d) | (c & ~d), 5 * step + 1]
          : round === 2
            ? [b ^ c ^ d, 3 * step + 5]
            : [c ^ (b | ~d), 7 * step]
    // `index & 15` keeps the growing index within the 16 words of the block: step 16 gives 5 * 16
    // + 1 = 81, which is word 1.
    return (b + rotate((a + mixed + word(index & 15) + sines[step]!) | 0, turns5[round]![step & 3]!)) | 0
  })
}

export function md4(bytes: Uint8Array): Uint8Array {
  return digest(bytes, 48, (step, a, b, c, d, word) => {
    const [round, stepInRound] = [step >> 4, step & 15]
    // The second round reads the words column by column if they are laid out in rows of four: step
    // 1 reads word 4, step 4 reads word 1.
    const [mixed, index, constant] =
      round === 0
        ? [(b & c) | (~b & d), stepInRound, 0]
        : round === 1
          ? [(b & c) | (b & d) | (c & d), ((stepInRound & 3) << 2) | (stepInRound >> 2), 0x5a827999]
          : [b ^ c ^ d, thirdOrder4[stepInRound]!, 0x6ed9eba1]
    return rotate((a + mixed + word(index) + constant) | 0, turns4[round]![step & 3]!)
  })
}

type Step = (step: number, a: number, b: number, c: number, d: number, word: (index: number) => number) => number

/**
 * Runs the frame that MD4 and MD5 share. `next` only computes the new value of one step; the
 * shifting of the four variables and the adding to the state happen here.
 */
function digest(bytes: Uint8Array, steps: number, next: Step): Uint8Array {
  const view = padded(bytes, { isLittleEndian: true })
  const state = Int32Array.from(initialState)
  for (let start = 0; start < view.byteLength; start += 64) {
    let [a, b, c, d] = state as unknown as [number, number, number, number]
    const word = (index: number): number => view.getInt32(start + index * 4, true)
    for (let step = 0; step < steps; step++) [a, b, c, d] = [d, next(step, a, b, c, d, word), b, c]
    ;[a, b, c, d].forEach((value, i) => (state[i] = state[i]! + value))
  }
  return bytesOf(state, true)
}

/** The numbers from 0 to 255 in the order that MD2 derives from the digits of pi. */
const shuffled = lazy(shuffleByPi)

function shuffleByPi(): Uint8Array {
  // At least 9 * 1 + 90 * 2 + 156 * 3 = 657 digits are used. The others replace numbers that
  // `below` rejects.
  const digits = piDigits(800)
  let offset = 0
  const below = (count: number): number => {
    const length = count > 100 ? 3 : count > 10 ? 2 : 1
    const number = Number(digits.slice(offset, (offset += length)))
    // Rejects the numbers at the end that would make small remainders more frequent. For count 3,
    // the digits 0 to 8 are accepted and 9 is skipped.
    return number < count * Math.floor(10 ** length / count) ? number % count : below(count)
  }
  const order = Uint8Array.from({ length: 256 }, (_, i) => i)
  for (let count = 2; count <= 256; count++) {
    const other = below(count)
    ;[order[other], order[count - 1]] = [order[count - 1]!, order[other]!]
  }
  return order
}

/** Returns the first `count` digits of pi without the decimal point, computed by Machin's formula. */
function piDigits(count: number): string {
  // Fixed-point number with ten extra digits, which absorb the rounding errors of the integer
  // divisions.
  const one = 10n ** BigInt(count + 10)
  const arctan = (inverse: bigint): bigint => {
    let [sum, power, sign] = [0n, one / inverse, 1n]
    for (let n = 1n; power > 0n; n += 2n, power /= inverse * inverse, sign = -sign) sum += (sign * power) / n
    return sum
  }
  return String(4n * (4n * arctan(5n) - arctan(239n))).slice(0, count)
}

export function md2(bytes: Uint8Array): Uint8Array {
  // Between 1 and 16. A message that already fills its last block gets a whole block of padding,
  // each byte of which is 16.
  const rest = 16 - (bytes.length % 16)
  const message = new Uint8Array(bytes.length + rest + 16)
  const order = shuffled()
  message.set(bytes)
  message.fill(rest, bytes.length, bytes.length + rest)
  // This is a view, not a copy: the checksum that the next loop writes becomes the last block of
  // the message and is hashed with it.
  const sum = message.subarray(bytes.length + rest)
  let last = 0
  for (let i = 0; i < bytes.length + rest; i++) last = sum[i % 16]! ^= order[message[i]! ^ last]!
  const state = new Uint8Array(48)
  for (let start = 0; start < message.length; start += 16) {
    for (let i = 0; i < 16; i++) {
      state[16 + i] = message[start + i]!
      state[32 + i] = state[16 + i]! ^ state[i]!
    }
    let mix = 0
    for (let round = 0; round < 18; round++) {
      // `mix` runs on through all 48 bytes and into the next round, so the order of the bytes
      // matters.
      for (let i = 0; i < 48; i++) mix = state[i]! ^= order[mix]!
      mix = (mix + round) & 0xff
    }
  }
  return state.slice(0, 16)
}
