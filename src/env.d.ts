/**
 * Declares two global strings for the type checker; it creates neither.
 */
declare const __APP_VERSION__: string
declare const __BUILD_NUMBER__: string
