/** The service's latest release, as `config/lastrelease` answers it. */
export interface ReleaseInfo {
  appVersion: string
  /** Release notes, one line each. */
  appDesc: string[]
}

/** The service works with clients of its own major and minor version, so an older release there counts as well. */
export function needupdate(server: string, running: string) {
  const [major, minor] = server.split('.')
  const [runningMajor, runningMinor] = running.split('.')
  return major !== runningMajor || minor !== runningMinor
}
