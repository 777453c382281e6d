import { userColorFromText } from '../../../../../engine/common/base/user-color'
import type { DocumentVersion } from '../stores/version-history-store'
import { isRecord, member, textMember } from '../utils/read-member'

interface HistoryReading {
  /** Number of the version that is open in the editor, as given by the host. */
  readonly currentVersion: unknown
  readonly canRestore: boolean
  readonly canDownload: boolean
  readonly fileType: string
  /**
   * Version of the server to which the editor belongs. For document versions that a server of another version has
   * stored, the single changes are unknown.
   */
  readonly buildVersion: string | undefined
  /** Name that is shown for an author without a name. */
  readonly textAnonymous: string
}

/**
 * Returns the versions in a host's list, the newest first. Each is followed by the single changes that led to it,
 * except for the last change, whose result is the version itself. The list is unchecked, and items without a number are
 * left out.
 */
export function historyRecords(history: unknown, reading: HistoryReading): DocumentVersion[] {
  const { currentVersion, canRestore, canDownload, fileType, textAnonymous, buildVersion } = reading
  const authorOf = (record: unknown) => {
    const username = textMember(record, 'user', 'name') || textAnonymous
    const colouredBy = String(member(record, 'user', 'id') ?? '') || username
    const color = userColorFromText(colouredBy, true)
    return {
      username,
      color,
      usercolor: userColorFromText(colouredBy),
      created: String(member(record, 'created') ?? ''),
    }
  }
  const items = (Array.isArray(history) ? history : []).filter(isRecord)
  const versions = items.toReversed().flatMap((item): DocumentVersion[] => {
    const revision = Number(item['version'] ?? NaN)
    if (!Number.isFinite(revision)) return []
    const isOwn = buildVersion !== undefined && item['serverVersion'] === buildVersion
    const changes = (isOwn && Array.isArray(item['changes']) ? item['changes'] : []).slice(0, -1).map(authorOf)
    const { color, ...author } = authorOf(item)
    const shared = {
      revision,
      fileType,
      group: String(item['versionGroup'] ?? revision),
      arrColors: [...changes.map(change => change.color), color],
    }
    const version = {
      ...shared,
      ...author,
      canRestore,
      isRevision: true,
      isExpanded: true,
      changeid: changes.length,
      hasChanges: changes.length > 0,
      selected: String(revision) === String(currentVersion),
    }
    const single = changes.map(({ color: _, ...change }, changeid) => ({
      ...shared,
      ...change,
      changeid,
      isRevision: false,
      canRestore: canRestore && canDownload,
    }))
    return [version, ...single.toReversed()]
  })
  const [newest] = versions
  if (newest) newest.canRestore = false
  if (newest && !versions.some(({ selected }) => selected)) newest.selected = true
  return versions
}
