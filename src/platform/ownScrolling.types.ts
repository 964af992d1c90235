/** Props of a list that tell when the user moves it, unlike scroll events, which come by themselves too. */
export type OwnScrolling = (tell: () => void) => object
