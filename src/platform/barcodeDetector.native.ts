// Phones read codes in the camera itself.
export {}
