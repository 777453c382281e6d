import { enumeration, int32, string } from '../records/records'

/** How the hash of a password was made, under the names that files have. */
export const HashAlgorithm = {
  MD2: 0,
  MD4: 1,
  MD5: 2,
  'RIPEMD-128': 3,
  'RIPEMD-160': 4,
  'SHA-1': 5,
  'SHA-256': 6,
  'SHA-384': 7,
  'SHA-512': 8,
  WHIRLPOOL: 9,
} as const
export type HashAlgorithm = (typeof HashAlgorithm)[keyof typeof HashAlgorithm]

const names = new Map<string, HashAlgorithm>(Object.entries(HashAlgorithm))

/** Undefined for a name that is written in any other way. */
export function hashAlgorithmFromName(name: string): HashAlgorithm | undefined {
  return names.get(name)
}

export function hashAlgorithmName(algorithm: number): string | undefined {
  for (const [name, number] of names) if (number === algorithm) return name
  return undefined
}

/** Fields of records that are protected with a password, which itself is kept nowhere. */
export const passwordHash = {
  algorithmName: enumeration(HashAlgorithm),
  hashValue: string,
  saltValue: string,
  /** How often it was hashed over again. */
  spinCount: int32,
} as const
