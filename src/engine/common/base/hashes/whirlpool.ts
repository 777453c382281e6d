/*
 * Computes the 64-byte Whirlpool hash. Each block is encrypted with a key that starts as the
 * current state, and the state is then combined with both the block and the encrypted text. The
 * same round function transforms key and text, using lookup tables that are built at the first
 * call.
 */
import { lazy } from '../lazy'
import { padded } from './padding'

const small = [1, 11, 9, 12, 13, 6, 15, 3, 14, 8, 7, 4, 10, 2, 5, 0]
const smallInverse = small.map((_, i) => small.indexOf(i))
const middle = [7, 12, 11, 13, 14, 4, 9, 15, 6, 3, 8, 10, 2, 5, 1, 0]

/**
 * Builds the substitution of a byte from three tables for half bytes. Byte 0 gives high 1 and low
 * 15, so mixed is middle[14] = 1, and the result is small[0] = 1 and smallInverse[14] = 8, or
 * 0x18.
 */
const substitutes = Uint8Array.from({ length: 256 }, (_, byte) => {
  const [high, low] = [small[byte >> 4]!, smallInverse[byte & 15]!]
  const mixed = middle[high ^ low]!
  return (small[high ^ mixed]! << 4) | smallInverse[low ^ mixed]!
})

/**
 * Multiplies polynomials over bits: XOR replaces addition, and a power that outgrows eight bits is
 * reduced with 0x11d. For example, 0x80 times 2 is 0x100 ^ 0x11d = 0x1d.
 */
function multiply(value: number, factor: number): number {
  let [result, power] = [0, value]
  for (let bits = factor; bits > 0; bits >>= 1) {
    if (bits & 1) result ^= power
    power = power & 0x80 ? (power << 1) ^ 0x11d : power << 1
  }
  return result
}

const factors = [1, 1, 4, 1, 8, 5, 2, 9]
/** Tables for each column that map a byte to its contribution to the eight bytes of a row, as two words. */
const tables = lazy(() =>
  Array.from({ length: 8 }, (_, column) => {
    const table = new Int32Array(512)
    const view = new DataView(table.buffer)
    for (let byte = 0; byte < 256; byte++) {
      for (let i = 0; i < 8; i++) {
        const product = multiply(substitutes[byte]!, factors[(i - column + 8) % 8]!)
        const word = view.getInt32(byte * 8 + (i >> 2) * 4, true)
        view.setInt32(byte * 8 + (i >> 2) * 4, word | (product << (24 - 8 * (i & 3))), true)
      }
    }
    return table
  }),
)

/** Performs one round without adding its key. Each row is stored as two words. */
function turn(from: Int32Array, to: Int32Array): void {
  const columns = tables()
  for (let row = 0; row < 8; row++) {
    let [high, low] = [0, 0]
    for (let column = 0; column < 8; column++) {
      // Column n is taken from n rows further up, wrapping around: row 0 reads its column 1 from
      // row 7.
      const word = from[((row - column + 8) & 7) * 2 + (column >> 2)]!
      const byte = (word >>> (24 - 8 * (column & 3))) & 0xff
      high ^= columns[column]![byte * 2]!
      low ^= columns[column]![byte * 2 + 1]!
    }
    to[row * 2] = high
    to[row * 2 + 1] = low
  }
}

export function whirlpool(bytes: Uint8Array): Uint8Array {
  const view = padded(bytes, { lengthBytes: 32 })
  const state = new Int32Array(16)
  let [key, text, next] = [new Int32Array(16), new Int32Array(16), new Int32Array(16)]
  for (let start = 0; start < view.byteLength; start += 64) {
    key.set(state)
    for (let i = 0; i < 16; i++) {
      const word = view.getInt32(start + i * 4)
      text[i] = word ^ key[i]!
      // `key` already holds a copy of the old state, so the block can be mixed in now. The
      // encrypted text follows after the rounds.
      state[i] = state[i]! ^ word
    }
    for (let round = 0; round < 10; round++) {
      // `turn` reads rows that it has already passed, so it can't write in place. Swapping the
      // buffers avoids allocating new ones.
      turn(key, next)
      ;[key, next] = [next, key]
      // Only the first row of the key gets a round constant: round 1 uses the substitutes 8 to 15.
      for (let i = 0; i < 2; i++) {
        for (let byte = 0; byte < 4; byte++) {
          key[i] = key[i]! ^ (substitutes[round * 8 + i * 4 + byte]! << (24 - 8 * byte))
        }
      }
      // The key must be advanced first, because the text is combined with the key of the same
      // round.
      turn(text, next)
      ;[text, next] = [next, text]
      for (let i = 0; i < 16; i++) text[i] = text[i]! ^ key[i]!
    }
    for (let i = 0; i < 16; i++) state[i] = state[i]! ^ text[i]!
  }
  const result = new Uint8Array(64)
  const out = new DataView(result.buffer)
  state.forEach((word, i) => out.setInt32(i * 4, word))
  return result
}
