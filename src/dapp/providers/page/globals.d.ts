/** Defined by the function around the script. See providerScript.ts. */
declare const vxValues: import('./pageValues').PageValues

declare module '*.png?inline' {
  const dataUri: string
  export default dataUri
}
