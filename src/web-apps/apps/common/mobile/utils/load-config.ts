import { platform } from '../../../../../engine/common/base/platform'

/** Calls back with what a JSON file holds, or with "error". */
export async function loadConfig(address: string, callback: (config: unknown) => void): Promise<void> {
  let config: unknown = 'error'
  try {
    config = JSON.parse(await platform.fetchText(address))
  } catch {
    // The caller hears of it by the word.
  }
  callback(config)
}
