const VERSION = '9.1.0'

export function appVersion(): string {
  return VERSION
}

/** Whether the application works with a server of that version: its first three numbers are the application's. */
export function compareVersions(serverVersion: string): boolean {
  const release = (version: string) => version.split('.').slice(0, 3).join('.')
  return release(serverVersion) === release(VERSION)
}
