/*
 * Builds and searches the object tree. An object sits in exactly one sibling list, its parent's
 * `_children` or the scene's roots, and `link` and `unlink` keep that list in step with `_parent`.
 * Reparenting goes through both, then makes matrices stale and refreshes the active flags.
 * Searches go depth first in sibling order, while `forSubtree` takes a snapshot first so that its
 * callback may change the tree.
 */
#include "engine/object.h"

#include "engine/scene/callbacks.h"
#include "engine/scene/scene.h"

namespace eng {

using detail::SceneAccess;

Object::Object(std::string_view name) : RefTarget(false), _name(name) {}

Ref<Object> Object::create(std::string_view name, Object* parent) {
    auto* object = new Object(name);
    // A destroyed parent is treated like none, so the new object becomes a root.
    if (parent && parent->destroyed()) parent = nullptr;
    object->_activeInHierarchy = !parent || parent->_activeInHierarchy;
    SceneAccess::link(*object, parent);
    return object;
}

void Object::setLayer(int layer) {
    _layer = clampLow(layer, 0, 31);
    // Counts assignments, even those that leave the layer as it was; a subtree of five objects
    // adds five.
    ++detail::scene().layerChanges;
}

void Object::setLayerInSubtree(int layer) {
    setLayer(layer);
    for (Object* child : _children) child->setLayerInSubtree(layer);
}

// Hierarchy

void SceneAccess::link(Object& object, Object* parent) {
    object._parent = parent;
    siblings(object).push_back(&object);
}

void SceneAccess::unlink(Object& object) {
    auto& all = siblings(object);
    // Search from the back: short-lived objects were added most recently.
    const auto at = std::find(all.rbegin(), all.rend(), &object);
    // A reverse iterator's `base()` lies one element further on, so it is advanced first: for the
    // last of three siblings `at.base()` is the end, and `next(at).base()` is index 2. An object
    // that isn't in the list leaves it unchanged.
    if (at != all.rend()) all.erase(std::next(at).base());
}

std::vector<Object*>& SceneAccess::siblings(const Object& object) {
    return object._parent ? object._parent->_children : detail::scene().roots;
}

Ref<Object> Object::parent() const { return _parent; }

void Object::setParent(Object* parent, Keep keep) {
    if (parent && parent->destroyed()) parent = nullptr;
    // `isBelow` also holds for the object itself, so this refuses both self-parenting and cycles,
    // which would make the walks along `_parent` endless.
    if (destroyed() || (parent && parent->isBelow(this))) return;

    // The world pose has to be read before the relink, since both values depend on the current
    // ancestors.
    const glm::mat4 matrix = keep == Keep::World ? localToWorld() : glm::mat4(1);
    const glm::quat turned = keep == Keep::World ? rotation() : kIdentity;
    // `siblings` finds the list through `_parent`, which `link` overwrites, so unlinking comes
    // first. The object ends up last among its new siblings, even under the same parent.
    SceneAccess::unlink(*this);
    SceneAccess::link(*this, parent);
    if (keep == Keep::World) {
        const glm::mat4 local = parent ? parent->worldToLocal() * matrix : matrix;
        const glm::quat localRotation = parent ? glm::inverse(parent->rotation()) * turned : turned;
        // With the rotation removed, the diagonal is the signed scale.
        const glm::mat3 rest = glm::mat3_cast(glm::inverse(localRotation)) * glm::mat3(local);
        setLocalScale(glm::vec3(rest[0][0], rest[1][1], rest[2][2]));
        setLocal(glm::vec3(local[3]), localRotation);
    }
    // Needed when the world pose isn't kept: no setter has run then, yet the new parent changes
    // the world matrix.
    transformChanged();
    SceneAccess::refreshActive(*this);
}

int Object::childCount() const { return destroyed() ? 0 : static_cast<int>(_children.size()); }

Ref<Object> Object::child(int index) const {
    // A destroyed object has a child count of 0, so this check covers it too.
    if (index < 0 || index >= childCount()) return {};
    return _children[static_cast<std::size_t>(index)];
}

std::vector<Ref<Object>> Object::children() const {
    if (destroyed()) return {};
    return {_children.begin(), _children.end()};
}

void Object::moveToFirst() {
    if (destroyed()) return;
    auto& all = SceneAccess::siblings(*this);
    const auto at = std::find(all.begin(), all.end(), this);
    // Moving c in a, b, c, d gives c, a, b, d: the others keep their order.
    std::rotate(all.begin(), at, std::next(at));
}

void Object::moveToLast() {
    if (destroyed()) return;
    auto& all = SceneAccess::siblings(*this);
    const auto at = std::find(all.begin(), all.end(), this);
    std::rotate(at, std::next(at), all.end());
}

// Counts the object as below itself. A null ancestor gives false, because the loop ends before
// comparing with null.
bool Object::isBelow(const Object* ancestor) const {
    for (const Object* at = this; at; at = at->_parent) {
        if (at == ancestor) return true;
    }
    return false;
}

// Searches

Ref<Object> Object::find(std::string_view path) const {
    if (destroyed()) return {};
    // Whole names go first, so a direct child whose name contains a slash can still be found.
    for (Object* child : _children) {
        if (child->_name == path) return child;
    }
    for (Object* child : _children) {
        const std::size_t length = child->_name.size();
        // For "arm/hand" and a child "arm", `length` is 3, the slash is at index 3 and the search
        // goes on below with "hand". If that fails, later siblings are tried, as several may share
        // a name.
        if (path.size() <= length || path[length] != '/' || !path.starts_with(child->_name)) continue;
        if (Ref<Object> found = child->find(path.substr(length + 1))) return found;
    }
    return {};
}

Ref<Object> Object::findInSubtree(std::string_view name) const {
    if (destroyed()) return {};
    if (_name == name) return const_cast<Object*>(this);
    for (Object* child : _children) {
        if (Ref<Object> found = child->findInSubtree(name)) return found;
    }
    return {};
}

namespace {
void collect(Object& object, detail::Walk<Object>& walk) {
    walk.add(&object);
    for (Object* child : SceneAccess::children(object)) collect(*child, walk);
}
} // namespace

// Objects added during the visits are not visited, and those destroyed meanwhile are skipped.
void Object::forSubtree(const std::function<void(Object&)>& visit) {
    if (destroyed()) return;
    detail::Walk<Object> walk;
    collect(*this, walk);
    walk.close();
    for (std::size_t i = 0; i < walk.size(); ++i) {
        if (!walk[i].destroyed()) visit(walk[i]);
    }
}

// `visit` returns false to stop. It runs while `_components` is being iterated, so it must not add
// or remove components of this object.
void Object::forComponents(bool (*visit)(Component&, void*), void* context) const {
    for (Component* component : _components) {
        if (!component->destroyed() && !visit(*component, context)) return;
    }
}

Ref<Object> findObject(std::string_view name, bool inactiveToo) {
    struct Search {
        std::string_view name;
        bool inactiveToo;
        Object* in(const std::vector<Object*>& objects) const {
            for (Object* object : objects) {
                // Skips the whole subtree, since nothing below an inactive object is active in the
                // hierarchy.
                if (!inactiveToo && !object->activeInHierarchy()) continue;
                if (object->name() == name) return object;
                if (Object* found = in(SceneAccess::children(*object))) return found;
            }
            return nullptr;
        }
    };
    return Search{name, inactiveToo}.in(detail::scene().roots);
}

std::vector<Ref<Object>> rootObjects() {
    const auto& roots = detail::scene().roots;
    return {roots.begin(), roots.end()};
}

void forAllComponents(bool inactiveToo, bool (*visit)(Component&, void*), void* context) {
    struct Search {
        bool inactiveToo;
        bool (*visit)(Component&, void*);
        void* context;
        bool in(const std::vector<Object*>& objects) const {
            for (Object* object : objects) {
                if (!inactiveToo && !object->activeInHierarchy()) continue;
                for (Component* component : SceneAccess::components(*object)) {
                    if (!visit(*component, context)) return false;
                }
                // A false from `visit` is handed up through every level, which ends the entire
                // search.
                if (!in(SceneAccess::children(*object))) return false;
            }
            return true;
        }
    };
    Search{inactiveToo, visit, context}.in(detail::scene().roots);
}

} // namespace eng
