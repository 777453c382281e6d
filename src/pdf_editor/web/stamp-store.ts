import { readStored, store } from './device-storage'

const STORAGE_NAME = 'pdf-stamps'
const MAX_STAMPS = 12

/**
 * Returns the signatures that were drawn on this device, as data addresses of PNG pictures. The newest one is first.
 */
export function readStamps(): string[] {
  const stored = readStored(STORAGE_NAME)
  return Array.isArray(stored) ? stored.filter(isPicture) : []
}

/** Adds a signature. The oldest ones are removed if there are too many, or if the device has no room for all. */
export function addStamp(picture: string): void {
  const stamps = [picture, ...readStamps().filter(stamp => stamp !== picture)].slice(0, MAX_STAMPS)
  while (stamps.length > 0 && !store(STORAGE_NAME, stamps)) stamps.pop()
}

export function removeStamp(picture: string): void {
  store(
    STORAGE_NAME,
    readStamps().filter(stamp => stamp !== picture),
  )
}

const isPicture = (value: unknown): value is string => typeof value === 'string' && value.startsWith('data:image/png;')
