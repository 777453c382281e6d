import { makeAutoObservable } from 'mobx'

export interface DocumentVersion {
  /** Number of the version at the host. */
  readonly revision: number
  /** Name of the group in which the version is listed. */
  readonly group: string
  readonly username: string
  readonly usercolor: string
  /** Time when the version was stored, as text from the host. */
  readonly created: string
  /** File type of the version, such as "docx". */
  fileType: string
  canRestore: boolean
  /** Address of the version's file, or undefined until the host has sent it. */
  url?: string
  /** Time when the host sent the address, in ms since 1970. */
  urlGetTime?: number
  /** Whether this is a whole version. False for a record of single changes that led to one. */
  readonly isRevision: boolean
  /** Index among the changes that led to the version. */
  readonly changeid: number
  /** Colours of the authors of the changes that led to the version, in the order of the changes. */
  readonly arrColors: readonly number[]
  readonly hasChanges?: boolean
  isExpanded?: boolean
  /** Whether this version is open in the editor. */
  selected?: boolean
}

interface VersionAuthor {
  readonly id: string
}

export class VersionHistoryStore {
  isVersionHistoryMode = false
  currentVersion: DocumentVersion | null = null
  arrVersions: DocumentVersion[] = []
  usersVersions: VersionAuthor[] = []
  /** Whether a file is being written for the host, which will restore it. */
  isRestoring = false

  constructor() {
    makeAutoObservable(this, {
      findUserById: false,
      findRevisions: false,
      hasChanges: false,
      getCurrentVersion: false,
      hasCollapsed: false,
    })
  }

  addUser(user: VersionAuthor): void {
    this.usersVersions.push(user)
  }

  changeVersion(version: DocumentVersion | null): void {
    this.currentVersion = version
  }

  changeVersionHistoryMode(flag: boolean): void {
    this.isVersionHistoryMode = flag
  }

  setRestoring(flag: boolean): void {
    this.isRestoring = flag
  }

  setVersions(versions: DocumentVersion[]): void {
    this.arrVersions = versions
  }

  findUserById(id: string): VersionAuthor | undefined {
    return this.usersVersions.find(user => user.id === id)
  }

  findRevisions(revision: number): DocumentVersion[] {
    return this.arrVersions.filter(version => version.revision === revision)
  }

  hasChanges(): boolean {
    return this.arrVersions.some(version => !version.isRevision)
  }

  getCurrentVersion(): DocumentVersion | null {
    return this.arrVersions.find(version => version.selected) ?? null
  }

  hasCollapsed(): boolean {
    return this.arrVersions.some(version => version.isRevision && version.hasChanges && !version.isExpanded)
  }
}
