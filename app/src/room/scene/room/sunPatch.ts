import { Mesh, type MeshStandardMaterial, type Object3D } from "three";
import type { lookAt } from "../light.ts";

/** By day the sun lies on his rug, at night hardly the lamp; in the dark the moon looks in. */
const strong = { day: 1, evening: 0.75, night: 0.12, dark: 0.4 } satisfies Record<ReturnType<typeof lookAt>, number>;

/** What the window throws on the floor is painted together with the shade under the furniture. The light parts dim alone. */
export function createSunPatch(floor: Object3D) {
  const sun = { value: 1 };
  floor.traverse((part) => {
    if (!(part instanceof Mesh) || part.material.name !== "Painted shade") return;
    (part.material as MeshStandardMaterial).onBeforeCompile = (shader) => {
      shader.uniforms.sun = sun;
      shader.fragmentShader = `uniform float sun;\n${shader.fragmentShader}`.replace(
        "#include <map_fragment>",
        `#include <map_fragment>
        diffuseColor.a *= mix(1., sun, smoothstep(.2, .5, diffuseColor.g));`,
      );
    };
  });
  return (light: keyof typeof strong) => void (sun.value = strong[light]);
}
