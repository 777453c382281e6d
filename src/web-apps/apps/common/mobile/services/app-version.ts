const VERSION = '9.1.0'

export function appVersion(): string {
  return VERSION
}

/** Whether the application works with a server of this version. Their first three numbers must be equal. */
export function compareVersions(serverVersion: string): boolean {
  const release = (version: string) => version.split('.').slice(0, 3).join('.')
  return release(serverVersion) === release(VERSION)
}
