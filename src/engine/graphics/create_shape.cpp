/*
 * Builds an object for a basic shape: a renderer with the shape's mesh and one material shared by
 * all shapes, plus a collider chosen by shape.
 */
#include "engine/mesh.h"
#include "engine/physics.h"

namespace eng {

Ref<Object> createShape(Shape shape, std::string_view name, Object* parent) {
    const Ref<Mesh> mesh = shapeMesh(shape);
    const Ref<Object> object = Object::create(name.empty() ? std::string_view(mesh->name()) : name, parent);
    static auto& white = *new Ref<Material>;
    if (!white) white = Material::create("Lumivex/Lit");
    object->add<MeshRenderer>(mesh, std::vector<Ref<Material>>{white});
    switch (shape) {
    case Shape::Quad:
    case Shape::Plane:
        object->add<MeshCollider>(mesh);
        break;
    case Shape::Cube:
        object->add<BoxCollider>();
        break;
    case Shape::Sphere:
        object->add<SphereCollider>();
        break;
    case Shape::Capsule:
    case Shape::Cylinder:
        // A cylinder gets a capsule too, so collisions meet rounded ends where the mesh is flat.
        object->add<CapsuleCollider>();
        break;
    }
    return object;
}

} // namespace eng
