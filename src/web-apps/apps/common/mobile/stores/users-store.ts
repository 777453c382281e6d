import { makeAutoObservable } from 'mobx'
import { UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import type { EngineUser } from '../../../../../engine/common/editor/co-editing-session'

interface EditUser {
  readonly color: string
  readonly id: string
  readonly idOriginal: string
  readonly name: string
  readonly view: boolean
  readonly initials: string
  /** Number of the user's connections. */
  count: number
}

const edits = (user: EngineUser) => user.zyl_getState() !== false && !user.zyl_getView()

export class UsersStore {
  users: EngineUser[] = []
  currentUser: EngineUser | undefined = undefined
  /** Whether the editing connection is lost. */
  isDisconnected = false

  constructor() {
    makeAutoObservable(this, { getInitials: false, searchUserById: false, searchUserByCurrentId: false })
  }

  reset(users: Iterable<EngineUser> | ReadonlyMap<string, EngineUser> | Readonly<Record<string, EngineUser>>): void {
    if (users instanceof Map) this.users = [...users.values()]
    else this.users = Symbol.iterator in users ? [...(users as Iterable<EngineUser>)] : Object.values(users)
  }

  addUser(user: EngineUser): void {
    this.users.push(user)
  }

  /** Sets and returns the current user. If there is no user with this id, the previous one stays. */
  setCurrentUser(idOriginal: string): EngineUser | undefined {
    this.currentUser = this.searchUserById(idOriginal) ?? this.currentUser
    return this.currentUser
  }

  /** Updates the state of a connection, or adds a new connection. */
  connection(user: EngineUser | undefined): void {
    if (!user) return
    const isKnown = this.users.some(each => each.zyl_getId() === user.zyl_getId())
    if (isKnown) this.users = this.users.map(each => (each.zyl_getId() === user.zyl_getId() ? user : each))
    else this.users.push(user)
  }

  resetDisconnected(flag: boolean): void {
    this.isDisconnected = flag
  }

  /** Returns the first letters of the first word and of the last other word that doesn't begin with a bracket. */
  getInitials(name: string): string {
    const [first = '', ...others] = name.split(' ')
    const last = others.findLast(word => !/^[()]/.test(word)) ?? ''
    return [first, last].map(word => (/./u.exec(word)?.[0] ?? '').toUpperCase()).join('')
  }

  searchUserById(idOriginal: string): EngineUser | null {
    return this.users.findLast(user => user.zyl_getIdOriginal() === idOriginal) ?? null
  }

  searchUserByCurrentId(id: string): EngineUser | null {
    return this.users.findLast(user => user.zyl_getId() === id) ?? null
  }

  get hasEditUsers(): boolean {
    return this.users.some(edits)
  }

  /** Users who edit the document. Each user is listed once, and the current one comes first. */
  get editUsers(): EditUser[] {
    const byId = new Map<string, EditUser>()
    for (const user of this.users.filter(edits)) {
      const idOriginal = user.zyl_getIdOriginal()
      const known = byId.get(idOriginal)
      if (known) known.count++
      else byId.set(idOriginal, this.describe(user))
    }
    const currentId = this.currentUser?.zyl_getIdOriginal()
    const isCurrent = (user: EditUser) => user.idOriginal === currentId
    const all = [...byId.values()]
    return [...all.filter(isCurrent), ...all.filter(user => !isCurrent(user))]
  }

  private describe(user: EngineUser): EditUser {
    const name = UserInfoParser.getParsedName(user.zyl_getUserName())
    return {
      color: user.zyl_getColor(),
      id: user.zyl_getId(),
      idOriginal: user.zyl_getIdOriginal(),
      name,
      view: user.zyl_getView(),
      initials: this.getInitials(name),
      count: 1,
    }
  }
}
