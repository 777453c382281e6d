import type { FindLinkedFile, LinkedFile } from '../../../../../engine/cell/editor/commands/link-update-commands'
import type { Gateway } from '../../../common/mobile/services/contracts'
import { textMember } from '../../../common/mobile/utils/read-member'

/** Time that the host has for each answer, in ms. It may have to convert the workbook first. */
const longestWait = 30_000

/** Error by which the host says that a file no longer exists. All other errors mean that it isn't available now. */
const DELETED = 'notFound'

interface FileRequest {
  readonly path: string
  readonly answer: (data?: unknown) => void
}

/** Asks the host for the workbooks to which the open one has links. */
export class LinkedFiles {
  private readonly requests = new Set<FileRequest>()
  private readonly gateway: Gateway

  constructor(gateway: Gateway) {
    this.gateway = gateway
    gateway.on('setReferenceData', data => {
      // An answer that comes too late belongs to an earlier link.
      for (const request of this.requests) if (request.path === textMember(data, 'path')) request.answer(data)
    })
  }

  readonly find: FindLinkedFile = async file => {
    const answer = await this.ask(file)
    const error = textMember(answer, 'error')
    const url = textMember(answer, 'url')
    if (error) return error === DELETED ? 'deleted' : undefined
    return url ? { url } : undefined
  }

  /** Returns the host's answer, or undefined if there is none in time. */
  private ask({ path = '', referenceData }: LinkedFile): Promise<unknown> {
    return new Promise(resolve => {
      const answer = (data?: unknown): void => {
        clearTimeout(timer)
        this.requests.delete(request)
        resolve(data)
      }
      const timer = setTimeout(answer, longestWait)
      const request = { path, answer }
      this.requests.add(request)
      const { fileKey, instanceId } = referenceData ?? {}
      this.gateway.requestReferenceData({ path, referenceData: { fileKey, instanceId } })
    })
  }
}
