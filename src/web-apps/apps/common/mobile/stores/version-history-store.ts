import { makeAutoObservable } from 'mobx'

export interface DocumentVersion {
  /** Its number at the host. */
  readonly revision: number
  /** Versions with the same one stand together. */
  readonly group: string
  readonly username: string
  readonly usercolor: string
  /** When it was stored, as the host writes it. */
  readonly created: string
  /** Of the package, such as "docx". */
  readonly fileType: string
  canRestore: boolean
  /** Where its file lies, and when the host said so, in ms; unset before. */
  url?: string
  urlGetTime?: number
  /** False for a record of single changes inside a revision. */
  readonly isRevision: boolean
  /** Its place among the changes that led to the revision. */
  readonly changeid: number
  /** Of the authors of these changes, in their order. */
  readonly arrColors: readonly number[]
  readonly hasChanges?: boolean
  isExpanded?: boolean
  /** It is the one that is open in the editor. */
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
  /** The file that is being written goes to the host. */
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
