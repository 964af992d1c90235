/** The app puts the values around the script; see providerScript.ts. */
declare const vxValues: import('./pageValues').PageValues

declare module '*.png?inline' {
  const dataUri: string
  export default dataUri
}
