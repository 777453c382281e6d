import { decodeBase64 } from '../../base/base64'

/** Number of blocks of 512 code points, which cover all of Unicode. */
const stage1Length = 0x110000 >> 9

/** Table with a small number for every code point. Equal blocks are stored only once. */
export class PropertyTable {
  /** Number of the entry list for every 512 code points, followed by the values in blocks of 16. */
  private readonly bytes: Uint8Array
  /** Entry lists with 32 numbers each. A number selects the block of values for 16 code points. */
  private readonly words: Uint16Array

  constructor(bytes: Uint8Array, words: Uint16Array) {
    this.bytes = bytes
    this.words = words
  }

  /**
   * Reads the result of `build`, as base64 of the bytes and of the words. The words are little-endian, which is the
   * byte order of every phone.
   */
  static fromBase64(bytes: string, words: string): PropertyTable {
    return new PropertyTable(decodeBase64(bytes)!, new Uint16Array(decodeBase64(words)!.buffer))
  }

  /** Returns the value of a code point, which must be between 0 and 0x10FFFF. */
  get(codePoint: number): number {
    const block = this.words[32 * this.bytes[codePoint >> 9]! + ((codePoint >> 4) & 31)]!
    return this.bytes[stage1Length + 16 * block + (codePoint & 15)]!
  }

  /** Packs the values that a function returns for all code points. They must be between 0 and 255. */
  static build(valueOf: (codePoint: number) => number): { bytes: Uint8Array; words: Uint16Array } {
    const values = new UniqueBlocks()
    const lists = new UniqueBlocks()
    const stage1: number[] = []
    for (let start = 0; start < 0x110000; start += 512) {
      const list = Array.from({ length: 32 }, (_, block) =>
        values.add(Array.from({ length: 16 }, (__, index) => valueOf(start + block * 16 + index))),
      )
      stage1.push(lists.add(list))
    }
    return { bytes: Uint8Array.from([...stage1, ...values.all]), words: Uint16Array.from(lists.all) }
  }
}

class UniqueBlocks {
  readonly all: number[] = []
  private readonly numbers = new Map<string, number>()

  add(block: number[]): number {
    const key = block.join()
    let number = this.numbers.get(key)
    if (number === undefined) {
      number = this.numbers.size
      this.numbers.set(key, number)
      this.all.push(...block)
    }
    return number
  }
}
