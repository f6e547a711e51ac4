/** Where a person has found a project, as the project's page is told and the back end and the analytics know it. */
export interface ProjectSource {
  readonly source: string
  readonly source_name: string
  readonly tab?: string
  readonly tab_name?: string
  /** The request whose answer had the project in it. */
  readonly sourceDetail?: Record<string, unknown>
}
