import { hostSettings } from './host-settings'

/**
 * Loads the usage statistics script for `key`. Does nothing if the key is missing or the address of the script doesn't
 * start with "https://".
 */
export function startAnalytics(key: string | undefined): void {
  const { analyticsScript } = hostSettings
  if (!key || !analyticsScript.startsWith('https://')) return
  const script = document.createElement('script')
  script.src = `${analyticsScript}?${encodeURIComponent(key)}`
  document.querySelector('script')?.before(script)
}
