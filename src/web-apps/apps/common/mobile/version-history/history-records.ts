import { userColorFromText } from '../../../../../engine/common/base/user-color'
import type { DocumentVersion } from '../stores/version-history-store'
import { isRecord, member, textMember } from '../utils/read-member'

interface HistoryReading {
  /** Of the version that is open in the editor, as the host names it. */
  readonly currentVersion: unknown
  readonly canRestore: boolean
  readonly fileType: string
  /** Stands for an author without a name. */
  readonly textAnonymous: string
}

/** The versions of a host's list, newest first. The list can have any shape: what has no number is left out. */
export function historyRecords(history: unknown, reading: HistoryReading): DocumentVersion[] {
  const { currentVersion, canRestore, fileType, textAnonymous } = reading
  const items = (Array.isArray(history) ? history : []).filter(isRecord)
  const versions = items.toReversed().flatMap((item): DocumentVersion[] => {
    const revision = Number(item['version'] ?? NaN)
    if (!Number.isFinite(revision)) return []
    const id = member(item, 'user', 'id') ?? ''
    const username = textMember(item, 'user', 'name') || textAnonymous
    return [
      {
        ...{ revision, isRevision: true, isExpanded: true, fileType, username },
        group: String(item['versionGroup'] ?? revision),
        usercolor: userColorFromText(String(id) || username),
        created: String(item['created'] ?? ''),
        selected: String(revision) === String(currentVersion),
        canRestore,
      },
    ]
  })
  const [newest] = versions
  if (newest) newest.canRestore = false
  if (newest && !versions.some(({ selected }) => selected)) newest.selected = true
  return versions
}
