/**
 * Appends the padding that most hash functions use: a one bit, zeros, and the length in bits at the end of the last
 * block.
 */
export function padded(
  bytes: Uint8Array,
  { blockLength = 64, lengthBytes = 8, isLittleEndian = false } = {},
): DataView {
  const length = Math.ceil((bytes.length + 1 + lengthBytes) / blockLength) * blockLength
  const result = new Uint8Array(length)
  result.set(bytes)
  result[bytes.length] = 0x80
  const view = new DataView(result.buffer)
  const [high, low] = [Math.floor((bytes.length * 8) / 2 ** 32), (bytes.length * 8) >>> 0]
  view.setUint32(length - 8, isLittleEndian ? low : high, isLittleEndian)
  view.setUint32(length - 4, isLittleEndian ? high : low, isLittleEndian)
  return view
}

export function bytesOf(words: ArrayLike<number>, isLittleEndian = false): Uint8Array {
  const bytes = new Uint8Array(words.length * 4)
  const view = new DataView(bytes.buffer)
  for (let i = 0; i < words.length; i++) view.setUint32(i * 4, words[i]!, isLittleEndian)
  return bytes
}

export const rotate = (value: number, bits: number): number => (value << bits) | (value >>> (32 - bits))
