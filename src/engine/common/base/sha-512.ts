import { lazy } from './lazy'

/** Constants of the 80 rounds. Each 64-bit word is stored as two numbers, the higher half first. */
const roundConstants = lazy(() => Uint32Array.from(fractionsOfRoots(80, 3)))
/** Initial states of SHA-512 and SHA-384. Each 64-bit word is stored as two numbers, the higher half first. */
const rootsOfPrimes = lazy(() => Uint32Array.from(fractionsOfRoots(16, 2)))

const blockLength = 128
const message = new Uint32Array(160)

/**
 * Returns the first 64 fractional bits of the square or cube roots of the first `count` primes, as two numbers each.
 */
function fractionsOfRoots(count: number, degree: 2 | 3): readonly number[] {
  const words: number[] = []
  for (let prime = 2n; words.length < count * 2; prime++) {
    if (!isPrime(prime)) continue
    const fraction = BigInt.asUintN(64, rootOf(prime << BigInt(64 * degree), BigInt(degree)))
    words.push(Number(fraction >> 32n), Number(fraction & 0xffffffffn))
  }
  return words
}

function isPrime(number: bigint): boolean {
  for (let factor = 2n; factor * factor <= number; factor++) if (number % factor === 0n) return false
  return true
}

/** Returns the square root (`degree` 2) or cube root (`degree` 3) of `value`, rounded down. */
function rootOf(value: bigint, degree: bigint): bigint {
  let root = 0n
  for (let bit = 1n << 72n; bit > 0n; bit >>= 1n) if ((root | bit) ** degree <= value) root |= bit
  return root
}

export function sha512(bytes: Uint8Array): Uint8Array {
  return hash(bytes, rootsOfPrimes().slice(0, 16))
}

/** Returns the SHA-384 hash: SHA-512 with a different initial state, cut off after 48 bytes. */
export function sha384(bytes: Uint8Array): Uint8Array {
  return hash(bytes, rootsOfPrimes().slice(16)).subarray(0, 48)
}

function hash(bytes: Uint8Array, state: Uint32Array): Uint8Array {
  const length = Math.ceil((bytes.length + 17) / blockLength) * blockLength
  const padded = new Uint8Array(length)
  padded.set(bytes)
  padded[bytes.length] = 0x80
  const view = new DataView(padded.buffer)
  view.setUint32(length - 8, Math.floor((bytes.length * 8) / 2 ** 32))
  view.setUint32(length - 4, (bytes.length * 8) >>> 0)
  for (let start = 0; start < length; start += blockLength) addBlock(state, view, start)
  const result = new Uint8Array(64)
  const out = new DataView(result.buffer)
  state.forEach((word, i) => out.setUint32(i * 4, word))
  return result
}

// Calculates with 32-bit halves for speed, because a password is hashed a hundred thousand times.
function addBlock(state: Uint32Array, view: DataView, start: number): void {
  const constants = roundConstants()
  for (let i = 0; i < 32; i++) message[i] = view.getUint32(start + i * 4)
  for (let i = 32; i < 160; i += 2) {
    const [h15, l15, h2, l2] = [message[i - 30]!, message[i - 29]!, message[i - 4]!, message[i - 3]!]
    const s0h = ((h15 >>> 1) | (l15 << 31)) ^ ((h15 >>> 8) | (l15 << 24)) ^ (h15 >>> 7)
    const s0l = ((l15 >>> 1) | (h15 << 31)) ^ ((l15 >>> 8) | (h15 << 24)) ^ ((l15 >>> 7) | (h15 << 25))
    const s1h = ((h2 >>> 19) | (l2 << 13)) ^ ((l2 >>> 29) | (h2 << 3)) ^ (h2 >>> 6)
    const s1l = ((l2 >>> 19) | (h2 << 13)) ^ ((h2 >>> 29) | (l2 << 3)) ^ ((l2 >>> 6) | (h2 << 26))
    const low = (s0l >>> 0) + (s1l >>> 0) + message[i - 31]! + message[i - 13]!
    message[i + 1] = low
    message[i] = s0h + s1h + message[i - 32]! + message[i - 14]! + Math.floor(low / 2 ** 32)
  }
  let ah = state[0]!
  let al = state[1]!
  let bh = state[2]!
  let bl = state[3]!
  let ch = state[4]!
  let cl = state[5]!
  let dh = state[6]!
  let dl = state[7]!
  let eh = state[8]!
  let el = state[9]!
  let fh = state[10]!
  let fl = state[11]!
  let gh = state[12]!
  let gl = state[13]!
  let hh = state[14]!
  let hl = state[15]!
  for (let i = 0; i < 160; i += 2) {
    const s1h = ((eh >>> 14) | (el << 18)) ^ ((eh >>> 18) | (el << 14)) ^ ((el >>> 9) | (eh << 23))
    const s1l = ((el >>> 14) | (eh << 18)) ^ ((el >>> 18) | (eh << 14)) ^ ((eh >>> 9) | (el << 23))
    const choiceH = (eh & fh) ^ (~eh & gh)
    const choiceL = (el & fl) ^ (~el & gl)
    const low1 = hl + (s1l >>> 0) + (choiceL >>> 0) + constants[i + 1]! + message[i + 1]!
    const high1 = (hh + s1h + choiceH + constants[i]! + message[i]! + Math.floor(low1 / 2 ** 32)) >>> 0
    const s0h = ((ah >>> 28) | (al << 4)) ^ ((al >>> 2) | (ah << 30)) ^ ((al >>> 7) | (ah << 25))
    const s0l = ((al >>> 28) | (ah << 4)) ^ ((ah >>> 2) | (al << 30)) ^ ((ah >>> 7) | (al << 25))
    const majorityH = (ah & bh) ^ (ah & ch) ^ (bh & ch)
    const majorityL = (al & bl) ^ (al & cl) ^ (bl & cl)
    const low2 = (s0l >>> 0) + (majorityL >>> 0)
    const high2 = s0h + majorityH + Math.floor(low2 / 2 ** 32)
    hh = gh
    hl = gl
    gh = fh
    gl = fl
    fh = eh
    fl = el
    const lowE = dl + (low1 >>> 0)
    eh = (dh + high1 + Math.floor(lowE / 2 ** 32)) >>> 0
    el = lowE >>> 0
    dh = ch
    dl = cl
    ch = bh
    cl = bl
    bh = ah
    bl = al
    const lowA = (low1 >>> 0) + (low2 >>> 0)
    ah = (high1 + high2 + Math.floor(lowA / 2 ** 32)) >>> 0
    al = lowA >>> 0
  }
  const added = [ah, al, bh, bl, ch, cl, dh, dl, eh, el, fh, fl, gh, gl, hh, hl]
  for (let i = 0; i < 16; i += 2) {
    const low = state[i + 1]! + added[i + 1]!
    state[i] = state[i]! + added[i]! + Math.floor(low / 2 ** 32)
    state[i + 1] = low
  }
}
