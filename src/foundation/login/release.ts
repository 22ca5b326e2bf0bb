/** The service's latest release, as `config/lastrelease` answers it. */
export interface ReleaseInfo {
  appVersion: string
  /** Release notes, one line each. */
  appDesc: string[]
}

/**
 * Whether to offer the service's release: clients need its major and minor version, also if that is older than theirs.
 */
export function needupdate(server: string, running: string) {
  const [major, minor] = server.split('.')
  const [runningMajor, runningMinor] = running.split('.')
  return major !== runningMajor || minor !== runningMinor
}
