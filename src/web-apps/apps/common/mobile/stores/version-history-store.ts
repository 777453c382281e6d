import { makeAutoObservable } from 'mobx'

interface DocumentVersion {
  readonly revision: number
  /** False for a record of single changes inside a revision. */
  readonly isRevision: boolean
  readonly hasChanges?: boolean
  isExpanded?: boolean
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
