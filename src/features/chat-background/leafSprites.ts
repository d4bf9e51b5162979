/** Outlines in a square of 128: what a layer of particles may show in place of discs. */
export const PACKAGE_SPRITES: Partial<Record<string, string>> = {
  // A birch leaf, its stalk to the lower left.
  "bgpkg_autumn__leaf-a.png":
    "M14 116L35 92C24 70 34 42 62 28C82 18 102 16 116 12C113 28 110 48 99 68C84 95 60 105 40 96L19 121Z",
  // A narrow one that has begun to curl.
  "bgpkg_autumn__leaf-b.png":
    "M10 92L30 80C34 56 58 40 84 42C100 43 112 36 120 26C122 50 110 74 88 84C68 93 46 92 33 85L13 98Z",
};
