export type EventParameters = Record<string, string | number>

export interface InstallParameters {
  path?: string
  uri?: string
  linkParams?: unknown
  installParams?: unknown
}

interface LinkServiceHandlers {
  onLink(link: InstallParameters): void
  onInstall(install: InstallParameters): void
  onError(text: string): void
}

/** The analytics SDK and its link service. */
export interface Analytics {
  init(appKey: string, channel: string): Promise<void>
  event(name: string, parameters: EventParameters): void
  profileSignIn(userId: string): void
  profileSignOff(): void
  /** Answers whether the service runs; what it has found arrives through the handlers. */
  startLinkService(appKey: string, channel: string, handlers: LinkServiceHandlers): Promise<boolean>
}
