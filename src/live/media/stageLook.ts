/** Shared styles of the stage and a shared screen. */
export const stageLook = {
  card: {
    // On small screens the chat has priority.
    flexShrink: 100,
    marginHorizontal: 14,
    marginBottom: 8,
    borderRadius: 14,
    overflow: 'hidden',
    backgroundColor: 'rgba(0,0,0,0.42)',
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 12 },
  link: { fontSize: 12, color: 'rgba(255,255,255,0.8)' },
} as const
