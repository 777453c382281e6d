import { hostSettings } from './host-settings'

/** Requests the usage statistics script for `key`; does nothing when the service or the key is missing. */
export function startAnalytics(key: string | undefined): void {
  const { analyticsScript } = hostSettings
  if (!key || !analyticsScript.startsWith('https://')) return
  const script = document.createElement('script')
  script.src = `${analyticsScript}?${encodeURIComponent(key)}`
  document.querySelector('script')?.before(script)
}
