let seeding: Promise<unknown> | null = null;

/** Reads that the start-up reply would answer wait for it; its failure is no concern of theirs. */
export async function awaitAppBootstrapSeed(): Promise<void> {
  await seeding?.catch(() => {});
}

export async function whileSeeding<Reply>(bootstrap: Promise<Reply>): Promise<Reply> {
  seeding = bootstrap;
  try {
    return await bootstrap;
  } finally {
    if (seeding === bootstrap) seeding = null;
  }
}
