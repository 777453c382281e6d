import { platform } from '../../../../../engine/common/base/platform'

/** Loads a JSON file and calls `callback` with its content, or with "error" if that fails. */
export async function loadConfig(address: string, callback: (config: unknown) => void): Promise<void> {
  let config: unknown = 'error'
  try {
    config = JSON.parse(await platform.fetchText(address))
  } catch {
    // The caller recognises the failure by the value "error".
  }
  callback(config)
}
