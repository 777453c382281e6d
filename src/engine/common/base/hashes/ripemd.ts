import { bytesOf, padded, rotate } from './padding'

const hex = (text: string): readonly number[] => Array.from(text, digit => Number.parseInt(digit, 16))

// Tables for the two lines that are computed side by side: the index of the word in each step, the number of bits to
// rotate, and the constant to add in each round.
const orders = [
  hex('0123456789abcdef74d1a6f3c0952eb83ae49f812706db5c19ba08c4d37fe56240597c2ae138b6fd'),
  hex('5e7092b4d6f81a3c6b370d5aef8c4912f5137e69b8c2a04d86413bf05c2d97aecfa4158762de039b'),
]
const turns = [
  hex('befc5879bdef6798768db97f7cf9b7dcbd67e9dfe8d65c75bcefef989e56865c9f5b68dc5cdeb856'),
  hex('899bdff5778beec69df7c89b77c76fdb97fb866ecd5edd75f58bee6e69c9c5f885c9c5e68d65fdbb'),
]
const constants = [
  [0, 0x5a827999, 0x6ed9eba1, 0x8f1bbcdc, 0xa953fd4e],
  [0x50a28be6, 0x5c4dd124, 0x6d703ef3, 0x7a6d76e9, 0],
]
const initialState = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0]

function mix(round: number, b: number, c: number, d: number): number {
  if (round === 0) return b ^ c ^ d
  if (round === 1) return (b & c) | (~b & d)
  if (round === 2) return (b | ~c) ^ d
  return round === 3 ? (b & d) | (c & ~d) : b ^ (c | ~d)
}

/** Returns the hash of `bytes`. `size` is the number of its 32-bit words, and also the number of rounds. */
function ripemd(bytes: Uint8Array, size: 4 | 5): Uint8Array {
  const view = padded(bytes, { isLittleEndian: true })
  const state = Int32Array.from(initialState.slice(0, size))
  for (let start = 0; start < view.byteLength; start += 64) {
    const [left, right] = [0, 1].map(line => {
      let [a = 0, b = 0, c = 0, d = 0, e = 0] = state
      for (let step = 0; step < size * 16; step++) {
        const round = step >> 4
        const constant = line === 1 && round === size - 1 ? 0 : constants[line]![round]!
        const mixed = mix(line === 0 ? round : size - 1 - round, b, c, d)
        const word = view.getInt32(start + orders[line]![step]! * 4, true)
        const turned = rotate((a + mixed + word + constant) | 0, turns[line]![step]!)
        if (size === 4) [a, b, c, d] = [d, turned, b, c]
        else [a, b, c, d, e] = [e, (turned + e) | 0, b, rotate(c, 10), d]
      }
      return [a, b, c, d, e]
    })
    const before = state.slice()
    for (let i = 0; i < size; i++) {
      state[i] = before[(i + 1) % size]! + left![(i + 2) % size]! + right![(i + 3) % size]!
    }
  }
  return bytesOf(state, true)
}

export const ripemd128 = (bytes: Uint8Array): Uint8Array => ripemd(bytes, 4)
export const ripemd160 = (bytes: Uint8Array): Uint8Array => ripemd(bytes, 5)
