import { enumeration, int32, string } from '../records/records'

/** Hash algorithms for passwords, by their names in files. */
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

/**
 * Returns the algorithm that has this name in files, or undefined if there is none. Upper and lower case must match.
 */
export function hashAlgorithmFromName(name: string): HashAlgorithm | undefined {
  return names.get(name)
}

export function hashAlgorithmName(algorithm: number): string | undefined {
  for (const [name, number] of names) if (number === algorithm) return name
  return undefined
}

/** Record fields of an object that is protected with a password. Only the hash of the password is stored. */
export const passwordHash = {
  algorithmName: enumeration(HashAlgorithm),
  hashValue: string,
  saltValue: string,
  /** Number of times that the hash is hashed again. */
  spinCount: int32,
} as const
