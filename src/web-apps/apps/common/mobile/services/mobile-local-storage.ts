import { isRecord, member } from '../utils/read-member'
import type { Gateway, MobileLocalStorage } from './contracts'

/** Names of values that are shared with the host's other applications, and therefore have no prefix. */
const commonNames = new Set(['guest-id', 'guest-username'])

/**
 * Storage that keeps values in the web view. If the web view stores nothing, the values are kept in memory and by the
 * host.
 */
export class GatewayBackedStorage implements MobileLocalStorage {
  prefix = 'mobile-'
  id = ''
  /** Beginning of the names that `sync` requests from the host. */
  keysFilter = 'mobile-'

  private readonly gateway: Gateway
  /** Storage of the web view, or undefined if the web view forbids it. */
  private readonly platformStore: Storage | undefined
  private memory = new Map<string, string>()

  constructor(gateway: Gateway, page: { readonly localStorage: Storage }) {
    this.gateway = gateway
    this.platformStore = readStorage(page)
    gateway.on('internalCommand', message => {
      const values = valuesOf(message)
      if (isRecord(values)) this.memory = new Map(Object.entries(values).map(([key, value]) => [key, String(value)]))
    })
  }

  getItem(name: string): string | null {
    const key = this.storedName(name)
    return this.platformStore ? this.platformStore.getItem(key) : (this.memory.get(key) ?? null)
  }

  setItem(name: string, value: string, sendNow = false): void {
    const key = this.storedName(name)
    if (this.platformStore) {
      try {
        this.platformStore.setItem(key, value)
      } catch {
        // If the storage is full, the old value is kept.
      }
      return
    }
    this.memory.set(key, value)
    if (sendNow) this.send('set', { [key]: value })
  }

  itemExists(name: string): boolean {
    return this.getItem(name) !== null
  }

  getBool(name: string, defaultValue = false): boolean {
    const text = this.getItem(name)
    return text === null ? defaultValue : Number.parseInt(text, 10) !== 0
  }

  setBool(name: string, value: boolean, sendNow = false): void {
    this.setItem(name, value ? '1' : '0', sendNow)
  }

  getJson(name: string, defaultValue: unknown = null): unknown {
    const text = this.getItem(name)
    if (!text) return defaultValue
    try {
      return JSON.parse(text)
    } catch {
      return defaultValue
    }
  }

  setJson(name: string, value: unknown, sendNow = false): void {
    this.setItem(name, JSON.stringify(value), sendNow)
  }

  sync(): void {
    if (!this.platformStore) this.send('get', this.keysFilter)
  }

  save(): void {
    if (!this.platformStore) this.send('set', Object.fromEntries(this.memory))
  }

  private storedName(name: string): string {
    return commonNames.has(name) ? name : this.prefix + name
  }

  private send(cmd: 'get' | 'set', keys: unknown): void {
    this.gateway.internalMessage('localstorage', { cmd, keys })
  }
}

/**
 * Returns the storage of the page, or undefined if the web view forbids it. In that case even reading the property
 * fails.
 */
function readStorage(page: { readonly localStorage: Storage }): Storage | undefined {
  try {
    return page.localStorage ?? undefined
  } catch {
    return undefined
  }
}

/**
 * Returns the values in a message of the host. Hosts either send a message of the type "localstorage", or call
 * `serviceCommand('localstorage', { keys })` of the embedding object.
 */
function valuesOf(message: unknown): unknown {
  if (member(message, 'type') === 'localstorage') return member(message, 'keys')
  return member(message, 'command') === 'localstorage' ? member(message, 'data', 'keys') : undefined
}
